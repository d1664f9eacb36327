#pragma once

#include "collection/Hero.h"
#include "collection/heroes/HeroRows.h"
#include "collection/units/Ladder.h"
#include "engine/Event.h"

#include <optional>

// Who can exist, and what growing costs: lookups in the hero sheets. HeroMgr has them all:
//     if (const HeroDef* def = HeroMgr::GetDef(hero.id)) name->SetText(def->DisplayName);
// Any hero id is taken, also one that ends in "@user#instance".
namespace kelmor
{

class HeroTables
{
public:
    // ---- who it is
    static const HeroDef* GetDef(std::string_view heroId);
    static bool DefExists(std::string_view heroId) { return GetDef(heroId) != nullptr; }
    static const std::vector<HeroDef>& AllHeroDef();
    static bool IsHeroTower(std::string_view heroId);
    static bool IsFlankEnable(const HeroDef& def); // a fighter's first blow from the side counts more
    static bool IsAutoChessHero(const HeroDef& def);
    static double GetScale(std::string_view heroId, std::string_view runeStatId); // how much a rune's stat is worth to him
    static std::optional<HeroRaceInfo> GetHeroRaceInfo(std::string_view race);
    inline static Event<HeroRaceInfo&> OnRaceAsked; // a holiday may change what a people can do today
    static const HeroProfessionInfo* GetHeroProfessionInfo(std::string_view profession);
    static std::string GetWildStoneByRace(std::string_view race);
    static const HeroProprietaryStoneInfo* GetHeroProStoneInfo(std::string_view item);
    static std::string GetItemByHeroId(std::string_view race); // the first stone that only this people takes
    static int GetProfessionAbilityLevel(int star);
    static int GetProfessionAbilityStar(int level);

    // ---- how he looks
    static const HeroSkinDef* GetSkinDef(std::string_view heroId, int slot);
    static const HeroSkinDef* GetSkinDef(std::string_view skin);
    static std::vector<const HeroSkinDef*> GetHeroSkinDefList(std::string_view heroId);
    static constexpr int kNoSkin = -1; // the stars decide
    static std::string GetModel(const HeroDef& def, int star, int skinSlot);
    static std::string GetTorsoModel(const HeroDef& def, int skinSlot);
    static std::string GetPortrait(const HeroDef& def, int skinSlot);
    // "Strike", or "Strike@Flames" with a skin that changes its effects. Empty for a slot that has none.
    static std::string GetAbility(const HeroDef& def, int slot, int skinSlot);

    // ---- levels. A hero's exp is all that he ever got.
    static const Ladder& Levels();
    static int GetLevelXpToNext(int level);
    static bool IsHeroLevelToNextExist(int level);
    static int GetTotalXpFromLevel(int level);
    static int GetLevelFromTotalXp(int exp);
    static float GetLevelShare(int level, int exp); // of the way to the next one; whoever has none stands at its end
    static int GetXpCap(int playerLevel);           // he can't pass the player

    // ---- ranks
    static const HeroColorNeeds* GetColorRank(std::string_view index, int rank);
    static const HeroColorNeeds& GetHeroColorRank(const Hero& hero); // an empty one if he has none
    static void PromoteHero(proto::MemHero& hero);                   // to the next one
    static int SlotNumber();                                         // pieces of equipment before the next rank
    static const HeroColorInfo& GetHeroColorInfo(int color);
    static int GetTroopCapacity(int color, proto::UnitType type);
    static float TroopCapFactor();
    static void SetTroopCapFactor(float factor); // by the quality of the picture; until the next restart

    // ---- stars, paid with a hero's stones
    static const HeroStarInfo* GetStar(int star); // none beyond the table
    static int GetStarNeed(int star);
    static int GetStarUnlockNeed(int star);
    static int GetStarToWildcard(int star);

    // ---- abilities
    static const HeroAbilityLevelingDef* GetAbilityLeveling(int level);
    static const HeroAbilityUnlockDef& GetAbilityUnlockDef(int slot);
    static int GetUnlockAbilityCount(int colorRank);                     // the highest open slot
    static constexpr std::array<int, 4> maxAbilityLevel{50, 50, 50, 50}; // of a preview

    // ---- ids: definition ["@" user] ["#" instance]
    static std::string MakeHeroId(std::string_view def, std::string_view user, std::string_view instance);
    static std::string_view GetDefIdFromHeroId(std::string_view heroId);
    static std::string_view GetUserIdFromHeroId(std::string_view heroId);     // empty: none
    static std::string_view GetInstanceIdFromHeroId(std::string_view heroId); // empty: none

    // Reads all sheets. A row that is wrong is logged and skipped.
    static void LoadFromDesignSheets();
};

} // namespace kelmor
