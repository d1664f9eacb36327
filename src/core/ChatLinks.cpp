#include "core/ChatLinks.h"

#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/Version.h"
#include "engine/Device.h"
#include "engine/Log.h"
#include "engine/Numbers.h"

#include <map>

namespace kelmor
{

static const Setting<bool> kChecksVersions{"ChatVersionCheck", true}, kHidesUnknown{"ChatHideUnknownType", true};

static const ChatLinkRules kUnknown{.words = [](const ChatLine& line) { return Text::Plain(line.name); }};

static std::map<std::string, ChatLinkRules, std::less<>>& Links()
{
    static std::map<std::string, ChatLinkRules, std::less<>> links;
    return links;
}

// The last values may limit which versions of the app understand the line; removes them. False if this version isn't among them
// or a limit is invalid.
static bool TakeVersions(std::vector<std::string>& values)
{
    const auto isBeyond = [](std::string_view bound, int sign) {
        if (!KUtility::ParseVersion(bound)) return true;
        return KUtility::CompareVersion(Device::Facts().appVersion, bound) == sign;
    };
    bool fits = true;
    for (int i = 0; i < 2 && !values.empty(); ++i) {
        const std::string_view last = values.back();
        constexpr std::string_view kLowest = "ver_min_", kHighest = "ver_max_";
        if (last.starts_with(kLowest))
            fits &= !isBeyond(last.substr(kLowest.size()), -1);
        else if (last.starts_with(kHighest))
            fits &= !isBeyond(last.substr(kHighest.size()), 1);
        else
            break;
        values.pop_back();
    }
    return fits;
}

bool ChatLinkRules::IsShown(const ChatLine& line) const
{
    const int lifetime = stays ? stays(line) : 0;
    return words && !(isHidden && isHidden(line)) && (lifetime <= 0 || KUtility::NowSecond() < line.time + lifetime);
}

ChatLink::ChatLink(const char* type, ChatLinkRules rules)
{
    if (!Links().emplace(type, rules).second) LogError("two links in the chat are called {}", type);
}

std::string ChatLine::Value(std::size_t place) const { return place < values.size() ? values[place] : std::string(); }
int ChatLine::Number(std::size_t value) const { return value < values.size() ? Parse<int>(values[value]).value_or(0) : 0; }

const ChatLinkRules* ChatLink::Read(std::string_view text, ChatLine& line)
{
    const std::size_t end = text.find('>');
    if (text.empty() || text.front() != '<' || end == text.npos) return nullptr;
    line.name = text.substr(end + 1);
    line.values.clear();
    for (std::string_view rest = text.substr(1, end - 1);;) {
        const std::size_t colon = rest.find(':');
        line.values.emplace_back(rest.substr(0, colon));
        if (colon == rest.npos) break;
        rest.remove_prefix(colon + 1);
    }
    line.type = line.values.front();
    line.values.erase(line.values.begin());
    if (!TakeVersions(line.values) && kChecksVersions) return nullptr;
    const auto known = Links().find(line.type);
    if (known == Links().end()) return kHidesUnknown ? nullptr : &kUnknown;
    if (line.values.size() < known->second.least) return nullptr;
    return known->second.from == ChatSender::Service && !line.sender.empty() ? nullptr : &known->second;
}

} // namespace kelmor
