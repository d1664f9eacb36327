#pragma once

#include "collection/Hero.h"
#include "collection/units/UnitRecords.h"
#include "engine/Event.h"

#include <optional>
#include <span>

// Abilities as screens show them, with all numbers filled in, and previews of heroes and troops.
//     if (const auto horn = CreatAbilityInfo(*hero, 1, true)) popup->Show(*horn);
namespace kelmor
{

// A hero or troop, also one that the player doesn't own.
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

// A hero in battle chess, where heroes have levels of their own.
struct ChessHero
{
    std::optional<Hero> hero;
    int power = 0; // in the current game
};

UIHeroAbilityInfo CreatAbilityInfo(std::string_view ability, int level, float troopTacitValue = 1);
// The ability in a slot; empty if the slot is empty. With `incLevel`, stats2 describes the next level, otherwise the current
// one like stats4. troopFactor: TroopOverrideMgr::BondFactor of the player's own hero.
std::optional<UIHeroAbilityInfo> CreatAbilityInfo(const Hero& hero, int slot, bool incLevel, float troopFactor = 1);
UIHeroAbilityInfo CreateAwakeningAbilityInfo(std::string_view ability, const Hero& hero);
UIHeroAbilityInfo CreateAwakeningAbilityInfo(std::string_view ability, std::string_view heroId); // of the player's hero
std::string GetAwakeningAbilityDetail(std::string_view ability, std::string_view heroId);        // a finished text
// Abilities from offices, egg, race and profession; empty if there are none.
std::optional<UIHeroAbilityInfo> CreateSoloCmdAbilityInfo(const proto::MemHero& hero);
std::optional<UIHeroAbilityInfo> CreateTeamCmdAbilityInfo(const proto::MemHero& hero);
std::optional<UIHeroAbilityInfo> CreateEggAbilityInfo(const proto::MemHero& hero, float troopFactor = 1);
std::optional<UIHeroAbilityInfo> CreateSynerAbilityInfo(const Hero& hero, float troopFactor = 1);
std::optional<UIHeroAbilityInfo> CreateProfessionAbilityInfo(const Hero& hero, float troopFactor = 1);

std::string GetAbilityStat1Local(std::string_view ability, int level);
std::string GetAbilityStat1LocalWithNoFormat(std::string_view ability, int level); // without markup

// `abilityLevels`: the levels to show, starting with slot 1. `star` below 1: the hero's first number of stars.
std::optional<UIHeroPreviewInfo> GetHeroPreviewInfo(std::string_view id, int star = 0, std::span<const int> abilityLevels = {},
                                                    bool showAutoChessPower = false);
std::optional<UIHeroPreviewInfo> GetTroopPreviewInfo(std::string_view id, int star = 0);

inline Event<std::string_view, ChessHero&> OnChessHeroAsked; // answered by battle chess

} // namespace kelmor
