#pragma once

#include "battle/team/OpponentCards.h"
#include "modes/siege/SiegeMap.h"
#include "ui/ProviderView.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UIThingCell.h"
#include "ui/UITimeLeft.h"

namespace kelmor
{

// The opponents that the player may raid, beside the player's own city. A chosen opponent's city is shown in its place. During
// a raid, only that opponent is listed.
class GameScreenSiegeSetup : public ProviderScreen<SiegeMgr>
{
    COMPONENT(GameScreenSiegeSetup)
    Ref<UILabel> labelTitle, labelCity, labelFacts, chanceCaption, updatingRoot;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIOpponentCards> opponentList;
    Ref<UISiegeView> cityView;
    Ref<UITimeLeft> labelTime;
    Rows<UIThingCell> chances;
    Rows<UITeamMemberItem> guards; // of the building that was tapped
    Ref<UITeamTroopItem> troopItem;
    Ref<UIAmount> refreshValue, costValue;
    Ref<UIButton> btnBack, btnRule, btnSmallClose, btnOwnMap, btnRankings, btnHistory, btnRewards, btnRedeem, btnRefresh,
        btnRetreat, btnFight;

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Attach(SiegeMgr& siege) override;
    void Fill(SiegeMgr& siege) override;
    void Mask(bool isWaiting) override;

private:
    void RequestOpponents();
    void Choose(const std::string& playerId);
    void CloseOpponent();
    void ShowOwn(SiegeMgr& siege);
    void ShowOther(const UISiegePlayerDetailInfo& city);
    void ShowOwnMap() { SiegeMgr::Instance().EnterOwnerView(); }
    void Refresh();
    void Retreat() { SiegeMgr::Instance().Retreat(); }
    void Fight();
    void Explain();
    Process Dig();
    void Look(const int& slot);
    int m_slot = -1;     // the building of the chosen opponent that was tapped; below 0: none
    std::string m_first; // the opponent that the screen opens with, once it is listed
};

} // namespace kelmor
