#pragma once

#include "collection/heroscreen/HeroSnapshot.h"

// The list of all heroes that the player has or can obtain.
//     const auto heroes = Ordered(PlayerCouncilSnapshot::GetUnlockedHeroes(), *FindSorter("Stars Descending"));
namespace kelmor
{

// The progress of a hero's awakening.
enum class UIHeroAwakenState
{
    None,
    HasShard,
    HasScroll,
    InProgress,
    Ability // awakened
};

// Names are keys.
struct UIHeroCouncilInfo : UIHeroSelectInfo
{
    std::string name, preamble;
    proto::UnitType unitType{};
    std::string iconRarity, iconRace;

    // Only for the player's own heroes.
    float expShare = 0; // of the way to the next level
    std::vector<UIHeroEquipSlotInfo> equipments;
    UIHeroAwakenState awakenState = UIHeroAwakenState::None;
    std::string awakens; // the type of awakening that the state is about
    int shardCount = 0;
    bool canAwaken = false; // the rank for awakenings has been reached

    // For all other heroes: the requirements to summon them.
    int stoneRequired = 0;
    bool hasRaceStone = false; // the player has a race stone that counts for this hero

    bool IsLocked() const { return heroState != proto::HERO_STATE_READY; }
    bool IsConcealed() const { return IsLocked() && stoneCurrent == 0 && !CanBeSummoned; } // the hero is shown as unknown
    bool IsOutOfReach() const { return IsConcealed() && !hasRaceStone; }
};

namespace PlayerCouncilSnapshot
{
std::vector<UIHeroCouncilInfo> GetUnlockedHeroes();
std::vector<UIHeroCouncilInfo> GetLockedHeroes();
// For heroes that the player doesn't have: lets an event change whether a hero is shown.
inline bool (*s_maySee)(std::string_view hero, bool usually) = nullptr;
inline bool MaySee(const HeroDef& hero) { return s_maySee ? s_maySee(hero.id, hero.inCitadel) : hero.inCitadel; }
std::optional<UIHeroCouncilInfo> GetLockHeroInfo(std::string_view heroId); // none: unknown, or the player already has the hero
} // namespace PlayerCouncilSnapshot

// ---- in which order

enum class HeroOrder
{
    Level, // by power; heroes that can be summoned come first
    Quality,
    Stars
};
struct UIHeroCouncilSorter
{
    std::string_view sortMethod; // "Stars Ascending"
    HeroOrder by;
    bool asc;
    Text name;
    std::string_view Key() const { return sortMethod; }
};
const std::vector<UIHeroCouncilSorter>& HeroSorters(); // the usual one first
std::vector<UIHeroCouncilInfo> Ordered(std::vector<UIHeroCouncilInfo> heroes, const UIHeroCouncilSorter& sorter);

} // namespace kelmor
