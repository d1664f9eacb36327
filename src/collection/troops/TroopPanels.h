#pragma once

#include "collection/heroscreen/HeroPanels.h"
#include "collection/towers/TowerTips.h"
#include "collection/troops/TroopSnapshot.h"
#include "net/Pending.h"

// Panels about troops, for the screens of heroes and troops.
namespace kelmor
{

// The tool-tip of a troop.
class UITroopTipsPanel : public UIPopTowerInfoPanel
{
    COMPONENT(UITroopTipsPanel)
    Ref<UILabel> subStats, subSynergyStats;
    void Show(const UITroopItemDetailInfo& troop);
    static Tip Explain(const Thing& troop); // finds the player's troops by index, others by type
};

// A troop's progress, upgrades and abilities.
class UITroopGrowth : public Component
{
    COMPONENT(UITroopGrowth)
    Ref<UILabel> labelLevel, labelXP, labelEvolve, labelTacit, labelLocked;
    Ref<UISprite> iconTacit;
    Ref<UIProgress> progressBarXP, progressBarEvolve;
    Ref<UIExpItemListView> expItemListView, stones, bonds; // items for level, stars and bond
    Rows<UIHeroGiftItem> skills;
    Ref<UIButton> buttonEvolve, buttonAddStone;

    void Show(const UITroopItemDetailInfo& troop, bool tellsBond); // with its hero, or one to which it could be assigned

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override { m_before = nullptr; }

private:
    // While the player holds an item to use it repeatedly, upgrades are collected and then shown together.
    void Rise(const TroopOverrideMgr::Entry& before, const TroopOverrideMgr::Entry& after, TroopChange why);
    void Celebrate();
    void Evolve() { TroopSnapshot::Troops().ImproveStar(m_index); }
    void FindStones();
    std::string m_index, m_type;
    int m_stones = 0;
    EffectHandle m_glow;              // on the stones, when new ones have arrived
    TroopOverrideMgr::Entry m_before; // before the upgrades that are still to be shown
};

// A troop in a list.
struct UITroopCouncilItemInfo
{
    std::string id, iconString;
    int level = 0, star = 0;
    bool isChecked = false;
    bool isTaken = false;    // by another hero
    bool isPickable = false; // shows an empty box
    const std::string& Key() const { return id; }
};
UITroopCouncilItemInfo TroopRow(const proto::TroopInfo& troop);

inline Message<std::string> SelectItem_{"SelectItem"};
class UITroopCouncilListItem : public UIThingCell
{
    COMPONENT(UITroopCouncilListItem)
    Ref<UISprite> checkMark;
    UITroopCouncilListItem() { SetSize({196, 206}); }
    bool Show(const UITroopCouncilItemInfo& troop);
    void SetChosen(bool isChosen) { GetObject().SetLocalScale(Vec3(isChosen ? 1.0f : 0.86f)); }

private:
    void Click() { SendUp(SelectItem_, Shown().id); }
};

// A troop that can be assigned to a hero.
class UITroopSelectItem : public UITroopCouncilListItem
{
    PLAIN_COMPONENT(UITroopSelectItem)
    UITroopSelectItem() { SetSize({104, 110}); }
};

inline Message<std::string> OnTroopTried_{"OnTroopTried"}; // model of the selected troop; empty: the usual soldiers

// The troop of a hero, and those that can be assigned.
class UITroopStatLess : public Component
{
    COMPONENT(UITroopStatLess)
    Rows<UITroopSelectItem> troopGrid;
    // The last one: the troop's power, and how the hero's changes if the troop is assigned or released.
    Ref<UILabel> tip, troopName, powerChange;
    Ref<UITroopGrowth> main;
    Ref<UISprite> iconRarity;
    Ref<UIAmount> foodCost;
    Ref<UIButton> btnAssign, btnFavorite, btnAblilityRoll, btnTroop;

    void Show(const std::string& hero);

protected:
    void Created() override;
    void Enabled() override;

private:
    void Changed();
    void Fill();
    void Select(const std::string& index);
    Process Assign();
    void Favorite();
    void Roll();
    void ShowAll();
    Tip ExplainRarity();
    TroopInfoProvider m_troops;
    Pending m_binding;
    bool m_isAsked = false;
};

} // namespace kelmor
