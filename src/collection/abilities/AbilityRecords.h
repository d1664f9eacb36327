#pragma once

#include "collection/Hero.h"
#include "collection/units/UnitRecords.h"
#include "engine/Event.h"

#include <optional>
#include <span>

// What screens show of abilities, with all numbers worked out, and who may be called one day.
//     if (const auto horn = CreatAbilityInfo(*hero, 1, true)) popup->Show(*horn);
namespace kelmor
{

// Of a hero or troop whom the player need not have.
struct UIHeroPreviewInfo
{
    std::string id, name, model;
    std::string roleIcon, soloCmdIcon, teamCmdIcon; // empty: no badge
    std::string story, profession, description;
    int star = 0;
    int autoChessPower = 0;
    std::string iconRarity, iconRace;
    std::vector<UIHeroAbilityInfo> abilities;
    bool useTroop = false;
    std::string troopAbilityName, troopAbility, troopLevelAbility; // the last two are texts
};

// Heroes of the chess game stand there at levels of their own.
struct ChessHero
{
    std::optional<Hero> hero;
    int power = 0; // in the present game
};

UIHeroAbilityInfo CreatAbilityInfo(std::string_view ability, int level, float troopTacitValue = 1);
// One of his own, by its slot; none for an empty one. stats2 tells of the next level, or of this one as stats4 does.
std::optional<UIHeroAbilityInfo> CreatAbilityInfo(const Hero& hero, int slot, bool incLevel);
UIHeroAbilityInfo CreateAwakeningAbilityInfo(std::string_view ability, const Hero& hero);
UIHeroAbilityInfo CreateAwakeningAbilityInfo(std::string_view ability, std::string_view heroId); // as the player has him
// What his offices, his egg, his people and his profession bring, if they do.
std::optional<UIHeroAbilityInfo> CreateSoloCmdAbilityInfo(const proto::MemHero& hero);
std::optional<UIHeroAbilityInfo> CreateTeamCmdAbilityInfo(const proto::MemHero& hero);
std::optional<UIHeroAbilityInfo> CreateEggAbilityInfo(const proto::MemHero& hero);
std::optional<UIHeroAbilityInfo> CreateSynerAbilityInfo(const Hero& hero);
std::optional<UIHeroAbilityInfo> CreateProfessionAbilityInfo(const Hero& hero);

std::string GetAbilityStat1Local(std::string_view ability, int level);
std::string GetAbilityStat1LocalWithNoFormat(std::string_view ability, int level); // neither bold nor grey nor white

// With the levels that his abilities are to show, from slot 1 on. A star below 1: as he begins.
std::optional<UIHeroPreviewInfo> GetHeroPreviewInfo(std::string_view id, int star = 0, std::span<const int> abilityLevels = {},
                                                    bool showAutoChessPower = false);
std::optional<UIHeroPreviewInfo> GetTroopPreviewInfo(std::string_view id, int star = 0);

inline Event<std::string_view, ChessHero&> OnChessHeroAsked; // the chess game answers

} // namespace kelmor
