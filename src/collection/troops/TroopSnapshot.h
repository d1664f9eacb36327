#pragma once

#include "collection/troops/TroopOverrideMgr.h"
#include "collection/units/UnitList.h"
#include "net/Send.h"

namespace kelmor
{

// A troop with all details for screens. Names are keys; descriptions of abilities are finished texts.
struct UITroopItemDetailInfo : UIAuxiliaryItemDetailInfo
{
    int evolveCurrent = 0, evolveMax = 0; // stones for the next star, or to summon the troop
    std::string leftModel, rightModel;    // the archer and the fighter
    std::string iconRarity, locTagRarityDesc;
    std::string heroId; // its hero
    bool locked = false, canSummon = false, canEvolve = false;
    UIHeroAbilityInfo randomSkill;
    std::string randomSkillNextStar;
};

// A troop that a reward brings, for its tool-tip.
struct TroopDetail : PassbyRecord
{
    explicit TroopDetail(proto::TroopInfo troop) : troop(std::move(troop)) {}
    proto::TroopInfo troop;
};

// The player's troop, otherwise a new one of this type. Empty if it is unknown.
std::optional<UITroopItemDetailInfo> GetAuxiliaryDetail(std::string_view index);
UITroopItemDetailInfo GetTroopDetail(const proto::TroopInfo& troop);
// All except the usual soldiers: first those that can be summoned, then the player's troops, then those with some stones.
std::vector<UIAuxiliaryItemBaseInfo> GetAuxiliaryList();

// The data of the troop screen, and the actions for the selected troop.
class TroopSnapshot : public UnitList<TroopSnapshot, UITroopItemDetailInfo>
{
    PLAIN_COMPONENT(TroopSnapshot)
public:
    static TroopOverrideMgr& Troops(); // the local player's
    static bool HasNews();             // whether there is a new troop or one that can be summoned
    UnitLook Look() override;
    bool SummonHero() override { return Troops().SummonTroop(Focused()); }

    // ---- actions that need a confirmation
    Process SellTroops(std::vector<std::string> indices);
    Process PromptTroopAbilityChoose(std::string index); // lets the player choose between the current and the new basic ability

protected:
    void Created() override;
    std::vector<UIHeroSelectInfo> List() override;
    UITroopItemDetailInfo Load(const std::string& index) const override
    {
        return GetAuxiliaryDetail(index).value_or(UITroopItemDetailInfo());
    }

private:
    void RosterChanged(const TroopOverrideMgr::Entry& before, const TroopOverrideMgr::Entry& after, TroopChange why);
};

// Assigns a troop to a hero. A troop can only have one hero, and releasing it costs food.
//     TroopInfoProvider troops("HC001");
//     troops.troopId = "7";
//     if (co_await troops.MayAssign()) troops.AssignTroop();
struct TroopInfoProvider
{
    std::string hero, troopId; // troopId: index of the selected troop; empty: the hero's current one

    explicit TroopInfoProvider(std::string_view hero = {}) : hero(hero) {}
    TroopOverrideMgr::Entry Own() const; // the hero's troop; null: the usual soldiers
    TroopOverrideMgr::Entry SelectTroopInfo() const;
    // Troops that can be assigned: first the hero's own, then free ones, favourites first.
    std::vector<std::string> FilterTroops() const;
    bool IsAssignTroop() const; // whether the selected troop is the hero's
    bool ShowFoodCost() const;
    int FoodCost() const;
    static std::string FoodIcon();
    int PowerGain() const;               // change of the hero's power if the troop is assigned or released
    Outcome<bool> MayAssign() const;     // asks for a confirmation if needed
    Outcome<Answer> AssignTroop() const; // or releases the troop if it is the hero's
};

} // namespace kelmor
