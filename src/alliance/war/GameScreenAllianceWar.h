#pragma once

#include "alliance/war/AllianceWarMgr.h"
#include "battle/team/AuxiliaryItems.h"
#include "engine/ui/UIButton.h"
#include "ui/ProviderView.h"
#include "ui/Tabs.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UIPortrait.h"
#include "ui/UITimeLeft.h"
#include "ui/stage/UI3DHeroGroup.h"

namespace kelmor
{

using IAllianceWarInfoProvider = AllianceWarMgr;

// One side of the war, with its points as they grow.
class UIAllianceWarSide : public Component
{
    COMPONENT(UIAllianceWarSide)
    Ref<UISprite> icon;
    Ref<UILabel> allianceName, score, genRate;
    Ref<UIProgress> bar; // towards the points that win, if any do
    void Show(const proto::AllianceWarAlliance& side, int points);
};

class UIWarDefenderItem : public UIBattleOpponentHeroItem
{
    PLAIN_COMPONENT(UIWarDefenderItem)
    UIWarDefenderItem() { SetSize({86, 102}); }
};

// The panel of a place: defenders, points, and the possible actions. A grey button tells why the action isn't possible.
class UIAllianceWarNodeTeamView : public Component
{
    COMPONENT(UIAllianceWarNodeTeamView)
    Ref<UILabel> labelTitle, nameValue, ratingValue, guildShortNameValue, powerValue, labelVictoryPoint, labelGeneration,
        labelTowers;
    Ref<UIPortrait> portrait;
    Ref<UI3DHeroGroup> teamView;
    Rows<UIWarDefenderItem> playerTeam;
    Ref<UITeamTroopItem> troopItem;
    Ref<UITimeLeft> protectTime;
    Ref<UIAmount> warTokenCost, foodCost;
    Ref<UIButton> btnWalls, btnBounty, btnAttack, btnDefend, btnRetreat, btnClose;

    void SetContent(const UIAllianceWarNodeDetailInfo& place, AllianceWarMgr::Phase phase);
    const std::string& Shown() const { return m_place.nodeSlot; }
    void Close() { GetObject().SetActive(false); }

protected:
    void Created() override;
    void Disabled() override { m_place = {}; }

private:
    Text WhyNotAttack() const; // empty: possible
    void Attack();
    void Defend();
    void Retreat();
    void Again(); // called when the place's shield or the time before a retreat ends
    Tip ExplainWalls();
    Tip ExplainBounty();
    Tip ExplainHero();
    UIAllianceWarNodeDetailInfo m_place;
    AllianceWarMgr::Phase m_phase{};
};

// The screen in front of the war map: scores, remaining time, and the selected place.
class GameScreenAllianceWar : public ProviderScreen<IAllianceWarInfoProvider>
{
    COMPONENT(GameScreenAllianceWar)
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIButton> btnBack, btnOverview, btnRule, btnLeave;
    Ref<UILabel> updatingRoot, timeDes, labelResult, labelResultDesc;
    Ref<UITimeLeft> labelFinishTime;
    Ref<UIWidget> panelRoot, resultRoot;
    Ref<UIAllianceWarSide> own, opponent;
    Ref<UIAllianceWarNodeTeamView> teamView;

protected:
    void Created() override;
    void Attach(AllianceWarMgr& wars) override;
    void Fill(AllianceWarMgr& wars) override;

private:
    void Refresh();
    void ShowPoints();
    void ShowOutcome(const AllianceWarMgr& wars);
    void ShowPlace(const std::string& node);
    void PlaceChanged(const std::string& node);
    void Hurry(); // the war's last seconds are red
    void TimeIsUp();
    void SecondHalf() { Changed(); }
    void HandleBtnOverviewClick();
    void ShowRule();
    void Leave();
    std::int64_t m_told = 0; // the start time of the war whose result has been shown
};

// ---- all places in a list

inline Message<std::string> OnWarNodeChosen_{"OnWarNodeChosen"}, OnCoreNodeClick_{"OnCoreNodeClick"}; // its id
class UIAllianceWarNodeOverViewInfoItem : public Component
{
    COMPONENT(UIAllianceWarNodeOverViewInfoItem)
    Ref<UIPortrait> portrait;
    Ref<UILabel> labelNumber, playerName, teamPower, defended, points, buffs; // buffs: the place's walls and bounty
    Ref<UITimeLeft> nodeShield;
    Ref<UIAmount> cost, foodCost;
    Ref<UIButton> btnAttack, btnCoreNode;
    bool Show(const UIAllianceWarNodeDetailInfo& place);

private:
    void Choose() { SendUp(OnWarNodeChosen_, m_node); }
    void SetCore() { SendUp(OnCoreNodeClick_, m_node); }
    void Again(); // called when the place's shield ends
    Tip Explain();
    std::string m_node;
};

// Filters places by tier.
class UIWarTierTabs : public Component
{
    COMPONENT(UIWarTierTabs)
    Ref<UIToggle> all, tier1, tier2, tier3, tier4, tier5;
};

class GameScreenAllianceWarNodeOverView : public ProviderScreen<IAllianceWarInfoProvider>
{
    COMPONENT(GameScreenAllianceWarNodeOverView)
    Ref<UIButton> btnBack;
    Ref<UILabel> labelTitle, ownAlliancePoint, oppAlliancePoint, labelEmpty;
    Ref<UIToggle> tabOwn, tabOpp, tabNeutral;
    Ref<UISprite> ownIcon, oppIcon;
    Ref<UIWarTierTabs> nodeTierTab;
    Rows<UIAllianceWarNodeOverViewInfoItem> gridNodeInfos;

protected:
    void Created() override;
    void Attach(AllianceWarMgr& wars) override;
    void Fill(AllianceWarMgr& wars) override;

private:
    void PlaceChanged(const std::string&) { Changed(); }
    void ShowTab(const std::string& filter);
    Process Choose(std::string node);
    void SetCore(const std::string& node);
    std::string m_side = "opp";
    int m_tier = 0; // 0: all tiers
};

} // namespace kelmor
