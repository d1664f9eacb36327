#pragma once

#include "collection/heroscreen/HeroPanels.h"
#include "collection/towers/TowerTips.h"
#include "collection/troops/TroopSnapshot.h"
#include "net/Pending.h"

// What is shown of a troop beside whoever stands there in person.
namespace kelmor
{

// What a held finger is told of it.
class UITroopTipsPanel : public UIPopTowerInfoPanel
{
    COMPONENT(UITroopTipsPanel)
    Ref<UILabel> subStats, subSynergyStats;
    void Show(const UITroopItemDetailInfo& troop);
    static Tip Explain(const Thing& troop); // the player's own by its index, others by their kind
};

// How far it has come, what takes it further, and what it can do.
class UITroopGrowth : public Component
{
    COMPONENT(UITroopGrowth)
    Ref<UILabel> labelLevel, labelXP, labelEvolve, labelTacit, labelLocked;
    Ref<UISprite> iconTacit;
    Ref<UIProgress> progressBarXP, progressBarEvolve;
    Ref<UIExpItemListView> expItemListView, stones, bonds; // what takes its level further, its star, and its hero's trust
    Rows<UIHeroGiftItem> skills;
    Ref<UIButton> buttonEvolve, buttonAddStone;

    void Show(const UITroopItemDetailInfo& troop, bool tellsBond); // with the hero whom it follows, or could

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override { m_before = nullptr; }

private:
    // While an item is held the celebration waits, and comes all at once.
    void Rise(const TroopOverrideMgr::Entry& before, const TroopOverrideMgr::Entry& after, TroopChange why);
    void Celebrate();
    void Evolve() { TroopSnapshot::Troops().ImproveStar(m_index); }
    void FindStones();
    std::string m_index, m_type;
    int m_stones = 0;
    EffectHandle m_glow;              // where stones have come
    TroopOverrideMgr::Entry m_before; // what has risen since
};

// A troop in a list.
struct UITroopCouncilItemInfo
{
    std::string id, iconString;
    int level = 0, star = 0;
    bool isChecked = false;
    bool isTaken = false; // by somebody else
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

// One of those who could follow a hero.
class UITroopSelectItem : public UITroopCouncilListItem
{
    PLAIN_COMPONENT(UITroopSelectItem)
    UITroopSelectItem() { SetSize({104, 110}); }
};

inline Message<std::string> OnTroopTried_{"OnTroopTried"}; // the model of those who are looked at; empty: his usual ones

// The soldiers of one hero: who follows him, and who could.
class UITroopStatLess : public Component
{
    COMPONENT(UITroopStatLess)
    Rows<UITroopSelectItem> troopGrid;
    Ref<UILabel> tip, troopName, labelPower, powerChange; // the last one: the hero's, if they follow or leave him
    Ref<StarRating> storyStar;
    Ref<UISprite> iconRarity;
    Ref<UITroopGrowth> main;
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
    Tip ExplainRarity() { return UIResTipsInfo{m_rarity}; }
    TroopInfoProvider m_troops;
    std::string m_rarity;
    Pending m_binding;
    bool m_isAsked = false;
};

} // namespace kelmor
