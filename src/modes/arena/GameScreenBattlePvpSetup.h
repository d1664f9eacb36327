#pragma once

#include "battle/team/OpponentCards.h"
#include "core/Nodes.h"
#include "modes/arena/PvpMgr.h"
#include "social/Rankings.h"
#include "ui/ProviderView.h"
#include "ui/UIGameResourcePanel.h"

namespace kelmor
{

// The arena's main screen: the available opponents, and beside them the player's defence or the selected opponent's team.
class GameScreenBattlePvpSetup : public ProviderScreen<PvpMgr>
{
    COMPONENT(GameScreenBattlePvpSetup)
    Ref<UILabel> labelTitle, labelRating, labelPrize, defenceCaption, defencePower, updatingRoot;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIOpponentCards> opponentList;
    Ref<UITeamGroup> defenseTeamView;
    Ref<UIWidget> defence; // the player's own, with its buttons
    Ref<UIPvpTeamPanel> oppTeam;
    Ref<UIAmount> refreshValue, costTicketValue;
    Ref<UIButton> btnBack, btnRule, btnFight, btnSmallClose, btnRefresh, btnRefill, btnEdit, btnTower, btnRankings, btnHistory,
        btnRedeem;
    Ref<UISprite> towerLock;

protected:
    void Enabled() override;
    void Disabled() override;
    void Attach(PvpMgr& arena) override;
    void Fill(PvpMgr& arena) override;
    void Mask(bool isWaiting) override;

private:
    void Choose(const std::string& playerId);
    void ShowDefence();
    void CloseOpponent();
    void Fight();
    void Refresh();
    void Refill() { PvpMgr::Instance().Refill(); }
    void Explain();
    void EditTeam();
    void EditTower() { PvpMgr::EditTower(); }
    void ShowRankings() { ShowRanking("PvpRanking"); }
    void ShowHistory() { SwitchIn(ContextNodeType::PvpHistory, {key::BI = std::string("screen_pvpsetup_btn_history")}); }
    void Redeem()
    {
        SwitchIn(ContextNodeType::Store,
                 {key::Store = std::string("BattleStore"), key::BI = std::string("screen_pvpsetup_btn_redeem")});
    }
};

} // namespace kelmor
