#pragma once

#include "collection/Hero.h"
#include "collection/heroes/HeroRows.h"
#include "collection/units/Ladder.h"
#include "engine/Event.h"

#include <optional>

// Lookups in the hero sheets. HeroMgr derives from this class:
//     if (const HeroDef* def = HeroMgr::GetDef(hero.id)) name->SetText(def->DisplayName);
// All functions also accept hero ids that end in "@user#instance".
namespace kelmor
{

class HeroTables
{
public:
    // ---- definitions
    static const HeroDef* GetDef(std::string_view heroId);
    static bool DefExists(std::string_view heroId) { return GetDef(heroId) != nullptr; }
    static const std::vector<HeroDef>& AllHeroDef();
    static bool IsHeroTower(std::string_view heroId);
    static bool IsFlankEnable(const HeroDef& def); // the first hit from the side does more damage
    static bool IsAutoChessHero(const HeroDef& def);
    static double GetScale(std::string_view heroId, std::string_view runeStatId); // value of a rune's stat for this hero
    static std::optional<HeroRaceInfo> GetHeroRaceInfo(std::string_view race);
    inline static Event<HeroRaceInfo&> OnRaceAsked; // lets holidays change a race's abilities
    static const HeroProfessionInfo* GetHeroProfessionInfo(std::string_view profession);
    static std::string GetWildStoneByRace(std::string_view race);
    static const HeroProprietaryStoneInfo* GetHeroProStoneInfo(std::string_view item);
    static std::string GetItemByHeroId(std::string_view race); // the first stone that is only for this race
    static int GetProfessionAbilityLevel(int star);
    static int GetProfessionAbilityStar(int level);

    // ---- looks
    static const HeroSkinDef* GetSkinDef(std::string_view heroId, int slot);
    static const HeroSkinDef* GetSkinDef(std::string_view skin);
    static std::vector<const HeroSkinDef*> GetHeroSkinDefList(std::string_view heroId);
    static constexpr int kNoSkin = -1; // the look depends on the stars
    static std::string GetModel(const HeroDef& def, int star, int skinSlot);
    static std::string GetTorsoModel(const HeroDef& def, int skinSlot);
    static std::string GetPortrait(const HeroDef& def, int skinSlot);
    // Returns "Strike", or "Strike@Flames" if the skin changes its effects. Empty if the slot has no ability.
    static std::string GetAbility(const HeroDef& def, int slot, int skinSlot);

    // ---- levels. A hero's exp is the total ever received.
    static const Ladder& Levels();
    static int GetLevelXpToNext(int level);
    static bool IsHeroLevelToNextExist(int level);
    static int GetTotalXpFromLevel(int level);
    static int GetLevelFromTotalXp(int exp);
    static float GetLevelShare(int level, int exp); // progress to the next level, 0 to 1; 1 at the highest level
    static int GetXpCap(int playerLevel);           // heroes can't exceed the player's level

    // ---- ranks
    static const HeroColorNeeds* GetColorRank(std::string_view index, int rank);
    static const HeroColorNeeds& GetHeroColorRank(const Hero& hero); // an empty row if there is none
    static void PromoteHero(proto::MemHero& hero);                   // to the next rank
    static int SlotNumber();                                         // number of equipment slots
    static const HeroColorInfo& GetHeroColorInfo(int color);
    static int GetTroopCapacity(int color, proto::UnitType type);
    static float TroopCapFactor();
    static void SetTroopCapFactor(float factor); // set by the graphics quality; lasts until the next restart

    // ---- stars, paid with a hero's stones
    static const HeroStarInfo* GetStar(int star); // null if there is no such star
    static int GetStarNeed(int star);
    static int GetStarUnlockNeed(int star);
    static int GetStarToWildcard(int star);

    // ---- abilities
    static const HeroAbilityLevelingDef* GetAbilityLeveling(int level);
    static const HeroAbilityUnlockDef& GetAbilityUnlockDef(int slot);
    static int GetUnlockAbilityCount(int colorRank);                     // the highest unlocked slot
    static constexpr std::array<int, 4> maxAbilityLevel{50, 50, 50, 50}; // used in previews
    static constexpr const char* kFirstHero = "Hero_010";                // every player gets this hero

    // ---- ids: definition ["@" user] ["#" instance]
    static std::string MakeHeroId(std::string_view def, std::string_view user, std::string_view instance);
    static std::string_view GetDefIdFromHeroId(std::string_view heroId);
    static std::string_view GetUserIdFromHeroId(std::string_view heroId);     // empty if there is none
    static std::string_view GetInstanceIdFromHeroId(std::string_view heroId); // likewise

    // Reads all sheets. Invalid rows are logged and skipped.
    static void LoadFromDesignSheets();
};

} // namespace kelmor
