#pragma once

#include "collection/troops/TroopOverrideMgr.h"
#include "collection/units/UnitList.h"
#include "net/Send.h"

namespace kelmor
{

// Everything that screens show of one troop. Names are keys; what an ability says is ready to be shown.
struct UITroopItemDetailInfo : UIAuxiliaryItemDetailInfo
{
    int evolveCurrent = 0, evolveMax = 0; // stones that it has been given, for the next star or to be summoned
    std::string leftModel, rightModel;    // who shoots, who strikes
    std::string iconRarity, locTagRarityDesc;
    std::string heroId; // whom it follows
    bool locked = false, canSummon = false, canEvolve = false;
    UIHeroAbilityInfo randomSkill;
    std::string randomSkillNextStar;
};

// As the player has it; a kind that he doesn't have as it begins. None for an unknown one.
std::optional<UITroopItemDetailInfo> GetAuxiliaryDetail(std::string_view index);
UITroopItemDetailInfo GetTroopDetail(const proto::TroopInfo& troop);
int MaxTacitWith(const proto::TroopInfo& troop, std::string_view hero); // how far the two could get
// All but the usual soldiers: who can be summoned, then the player's own, then those whose stones are being collected.
std::vector<UIAuxiliaryItemBaseInfo> GetAuxiliaryList();

// Whom the troop screen shows, and what can be done with it there.
class TroopSnapshot : public UnitList<TroopSnapshot, UITroopItemDetailInfo>
{
    PLAIN_COMPONENT(TroopSnapshot)
public:
    static TroopOverrideMgr& Troops(); // the local player's
    static bool HasNews();             // somebody has come, or can be called
    UnitLook Look() override;
    bool SummonHero() override { return Troops().SummonTroop(Focused()); }

    // ---- what has to be asked first
    Process SellTroops(std::vector<std::string> indices);
    Process PromptTroopAbilityChoose(std::string index); // between its basic ability and the one that it could learn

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

// Which troop follows a hero. A troop follows one at a time, and whoever sends it away feeds it for the way home.
//     TroopInfoProvider troops("HC001");
//     troops.troopId = "7";
//     if (co_await troops.MayAssign()) troops.AssignTroop();
struct TroopInfoProvider
{
    std::string hero, troopId; // troopId: the index of the chosen one; empty: his own

    explicit TroopInfoProvider(std::string_view hero = {}) : hero(hero) {}
    TroopOverrideMgr::Entry Own() const; // that follows him; null: his usual soldiers
    TroopOverrideMgr::Entry SelectTroopInfo() const;
    std::vector<std::string> FilterTroops() const; // who could follow him: his own, then free ones, loved ones first
    bool IsAssignTroop() const;                    // the chosen one is his
    bool ShowFoodCost() const;
    int FoodCost() const;
    int PowerGain() const;               // what it does to the hero, or does to him that they leave
    Outcome<bool> MayAssign() const;     // whether the player agrees; at once if there is nothing to ask
    Outcome<Answer> AssignTroop() const; // or sends it away, if it is his
};

} // namespace kelmor
