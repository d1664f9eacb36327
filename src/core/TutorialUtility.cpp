#include "core/TutorialUtility.h"

#include "engine/Text.h"

#include <regex>

namespace kelmor
{
namespace
{
constexpr std::string_view LAST_WAIT_HERO_ENERGY_FINISH = "<LastWaitHeroEnergyId>";
constexpr std::string_view FIRST_RUNE_TAB = "<FirstRuneCategory>";
constexpr std::string_view FIRST_RUNE_BUTTON = "<FirstRune>";

template <class... Args>
std::string Ask(const std::function<std::string(Args...)>& name, std::type_identity_t<Args>... args)
{
    return name ? name(args...) : "";
}
} // namespace

TutorialUtility::Names& TutorialUtility::NamesOfPlayer()
{
    static Names names;
    return names;
}

std::string TutorialUtility::RebuildFormat(const std::string& content)
{
    static const std::regex HERO_IN_TEAM_PARTTERN(R"(<PlayerSelectHeroBust_(\d)_(\S*)>)");
    static const std::regex FIRST_RUNE_HERO_PARTTERN(R"(<FirstRuneOf_(\S*)>)");

    const Names& names = NamesOfPlayer();
    const auto has = [&](std::string_view placeholder) { return content.find(placeholder) != std::string::npos; };
    const auto made = [&](const char* prefix, const std::string& name) { return name.empty() ? content : prefix + name; };
    std::smatch match;
    if (has(LAST_WAIT_HERO_ENERGY_FINISH)) {
        const std::string hero = Ask(names.lastWaitHero);
        return hero.empty() ? content : ReplaceAll(content, LAST_WAIT_HERO_ENERGY_FINISH, hero);
    }
    if (has(FIRST_RUNE_TAB)) return made("RuneCategory_", Ask(names.firstRuneSet));
    if (has(FIRST_RUNE_BUTTON)) return made("Rune_", Ask(names.firstRune));
    if (std::regex_search(content, match, HERO_IN_TEAM_PARTTERN))
        return made("", Ask(names.heroInTeam, match.str(1).front() - '0', match.str(2)));
    if (std::regex_search(content, match, FIRST_RUNE_HERO_PARTTERN))
        return made("RuneSlot_", Ask(names.firstRuneSlotOf, match.str(1)));
    return content;
}

} // namespace kelmor
