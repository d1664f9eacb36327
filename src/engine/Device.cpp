#include "engine/Device.h"

#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Object.h"
#include "engine/Preferences.h"
#include "engine/Random.h"
#include "engine/Text.h"
#include "engine/Web.h"

#include <SDL_misc.h>
#include <fstream>
#include <optional>
#include <sys/utsname.h>
#include <thread>
#include <tuple>
#include <utility>

namespace kelmor
{
namespace
{
// Returns the value for a name in a system file such as "MemTotal:  16316412 kB".
std::string Look(const char* list, std::string_view name)
{
    std::ifstream lines(list);
    for (std::string line; std::getline(lines, line);) {
        const std::size_t mark = line.find_first_of(":=");
        if (mark == std::string::npos || Trim(std::string_view(line).substr(0, mark)) != name) continue;
        std::string_view value = Trim(std::string_view(line).substr(mark + 1));
        if (value.size() > 1 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
        return std::string(value);
    }
    return {};
}
int LookNumber(const char* list, std::string_view name)
{
    const std::string value = Look(list, name);
    return Truncate(Parse<double>(value.substr(0, value.find(' '))).value_or(0));
}

DeviceFacts ReadFacts()
{
    DeviceFacts facts;
    utsname system{};
    uname(&system);
    facts.platform = system.sysname;
    facts.system = Look("/etc/os-release", "PRETTY_NAME");
    if (facts.system.empty()) facts.system = fmt::format("{} {}", system.sysname, system.release);
    std::ifstream model("/sys/class/dmi/id/product_name");
    if (!std::getline(model, facts.model) || facts.model.empty()) facts.model = system.machine;
    const char* language = std::getenv("LANG"); // "pt_BR.UTF-8", "ca_ES@valencia", "C.UTF-8"
    facts.language = language ? language : "";
    facts.language.resize(std::min(facts.language.find_first_of(".@"), facts.language.size()));
    if (facts.language.size() < 2 || facts.language == "POSIX") facts.language = "en";
    facts.systemMemory = LookNumber("/proc/meminfo", "MemTotal") / 1024;
    facts.availableMemory = LookNumber("/proc/meminfo", "MemAvailable") / 1024;
    facts.graphicsMemory = facts.systemMemory / 4; // the rest is for everything else
    facts.processors = std::max(1, static_cast<int>(std::thread::hardware_concurrency()));
    int highest = 0; // in kHz; "cpu MHz" is the present frequency, which is low on an idle laptop
    std::ifstream("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq") >> highest;
    facts.processorFrequency = highest > 0 ? highest / 1000 : LookNumber("/proc/cpuinfo", "cpu MHz");
    return facts;
}

DeviceActions* s_actions = nullptr;
std::optional<std::pair<int, int>> s_fullSize; // while the resolution is set
} // namespace

bool DeviceActions::OpenAddress(const std::string& address) { return SDL_OpenURL(address.c_str()) == 0; }

DeviceFacts& Device::Facts()
{
    static DeviceFacts facts = ReadFacts();
    return facts;
}
void Device::Reset()
{
    Facts() = ReadFacts();
    s_fullSize.reset();
}

const std::string& Device::Id()
{
    static std::string id;
    static int opened = -1;
    if (opened == Files::Opened()) return id;
    opened = Files::Opened();
    id = Preferences::GetText("DeviceId");
    if (id.empty()) {
        id = Random::Guid();
        Preferences::SetText("DeviceId", id);
        Preferences::Save();
    }
    return id;
}

void Device::SetActions(DeviceActions* actions) { s_actions = actions; }
void Device::SetResolution(int width, int height)
{
    if (!s_fullSize) s_fullSize = {Facts().screenWidth, Facts().screenHeight};
    const auto [fullWidth, fullHeight] = *s_fullSize;
    const double share = std::min({1.0, static_cast<double>(width) / fullWidth, static_cast<double>(height) / fullHeight});
    Facts().screenWidth = Round(fullWidth * share);
    Facts().screenHeight = Round(fullHeight * share);
    if (s_actions) s_actions->SetResolution(width, height);
}
void Device::UseFullResolution()
{
    if (!s_fullSize) return;
    std::tie(Facts().screenWidth, Facts().screenHeight) = *std::exchange(s_fullSize, {});
    if (s_actions) s_actions->UseFullResolution(); // the window may have another size by now
}
void Device::KeepAwake(bool awake)
{
    if (s_actions) s_actions->KeepAwake(awake);
}
void Device::GoToBackground()
{
    if (s_actions) s_actions->GoToBackground();
}

void Device::WarnOfLowMemory(const std::string& text)
{
    if (Object* listener = Object::Find("MemoryWarningListener")) listener->Tell(HandleWarning_, text);
}

bool Device::OpenAddress(const std::string& address)
{
    const std::string scheme = ToLower(address.substr(0, address.find("://")));
    if (scheme != "http" && scheme != "https" && scheme != "market") {
        LogWarning("not opened, for it is no page: {}", AddressForLog(address));
        return false;
    }
    return s_actions && s_actions->OpenAddress(address);
}

} // namespace kelmor
