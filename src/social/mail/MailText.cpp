#include "social/mail/MailText.h"

#include "collection/heroes/HeroMgr.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/TextFormat.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/challenges/DailyChallenge.h"
#include "modes/dungeons/DungeonMgr.h"
#include "modes/dungeons/RandomDungeonMgr.h"

#include <map>

namespace kelmor
{
namespace
{
using KeyOf = std::string (*)(std::string_view id);
std::map<std::string, KeyOf, std::less<>>& Names()
{
    static std::map<std::string, KeyOf, std::less<>> names;
    return names;
}

const MailName hero{"hero", [](std::string_view id) {
                        const HeroDef* def = HeroMgr::GetDef(id);
                        return def ? def->DisplayName : std::string();
                    }};
const MailName campaign{"campaign", [](std::string_view id) {
                            const ResCampaignInfo* node = CampaignMgr::Nodes().Find(id);
                            return node ? node->DisplayName : std::string();
                        }};
const MailName chapter{"ac", [](std::string_view id) {
                           std::string number(id);
                           for (std::size_t at; (at = number.find("AC")) != number.npos;) number.erase(at, 2);
                           const auto value = Parse<int>(number);
                           if (!value) throw std::invalid_argument(number + " is no chapter");
                           const ResChapterInfo* info = CampaignMgr::GetChapterInfo(*value);
                           return info ? info->name : std::string();
                       }};

const MailName dungeon{"dungeon", [](std::string_view id) {
                           const ResDungeonDef* def = DungeonMgr::GetDungeonDef(id);
                           return def ? def->locTagName : std::string();
                       }};
const MailName randomDungeon{"randomdungeon", [](std::string_view id) {
                                 const std::string key = RandomDungeonMgr::GetNameLocKey(id);
                                 return Localisation::Find(key) ? key : std::string();
                             }};
const MailName dailyChallenge{"dailychallenge", [](std::string_view id) {
                                  const ResDailyChallenge* row = MgrResDailyChallenge::GetResDailyChallenge(id);
                                  return row ? row->nameKey : std::string();
                              }};

std::vector<std::string> PiecesOf(std::string_view text, char separator)
{
    std::vector<std::string> pieces;
    for (std::size_t start = 0, end; start != text.npos; start = end == text.npos ? end : end + 1) {
        end = text.find(separator, start);
        pieces.emplace_back(text.substr(start, end == text.npos ? end : end - start));
    }
    return pieces;
}

const std::string& TextOr(const std::string& key)
{
    const std::string* text = Localisation::Find(key);
    return text ? *text : key;
}

std::string ConvertToLocal(const std::string& piece)
{
    if (!piece.starts_with("${")) return TextOr(piece);
    std::string inner = piece.substr(2, piece.size() - 3);
    const std::vector<std::string> parts = PiecesOf(inner, '=');
    const auto name = Names().find(parts.front());
    if (parts.size() < 2 || name == Names().end()) return inner;
    const std::string key = name->second(parts[1]);
    return key.empty() ? parts[0] + "=" + parts[1] : Localisation::Get(key);
}
} // namespace

MailName::MailName(const char* kind, std::string (*keyOf)(std::string_view id)) { Names()[kind] = keyOf; }

std::string LocalizeMail(const std::string& text)
{
    const std::vector<std::string> pieces = PiecesOf(text, '#');
    const std::string* format = pieces.size() > 1 ? Localisation::Find(pieces.front()) : nullptr;
    if (!format || format->find("{0}") == format->npos) return TextOr(text);
    std::vector<std::string> values;
    for (std::size_t i = 1; i < pieces.size(); ++i) {
        try {
            values.push_back(ConvertToLocal(pieces[i]));
        } catch (const std::exception& trouble) {
            LogError("Exception converting mail parameters: {}", trouble.what());
            values.push_back(pieces[i]);
        }
    }
    const std::vector<TextArg> args(values.begin(), values.end());
    const std::string filled = FormatList(*format, args);
    if (filled == *format)
        LogWarning("[Mail] mail string format error! localVal={},mailParamLength={}", *format, values.size());
    return filled;
}

} // namespace kelmor
