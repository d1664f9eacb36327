#pragma once

#include "modes/chess/AutoChessMgr.h"
#include "social/Leagues.h"
#include "ui/ProviderView.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UITimeLeft.h"

namespace kelmor
{

inline const Setting<int> kRiseTokens{"AutoChessLevelUpTicket", 10}; // that a rise into the next league brings

// The hall of battle chess: the player's league and rating, the ranking of each league, and the way to the board.
class GameScreenAutoChess : public ProviderScreen<AutoChessMgr>
{
    COMPONENT(GameScreenAutoChess)
    Ref<UILabel> leagueInfo, rankTier, ratingValue, rankValue, placesValue, labelPrize;
    Ref<UISprite> rankTierValue;
    Ref<UITimeLeft> autoChessResetTime;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIRankingList> list;
    Ref<UIButton> btnClose, btnInfo, btnReward, btnShop, btnRefill, btnEnterBattle;

protected:
    void Attach(AutoChessMgr& chess) override;
    void Fill(AutoChessMgr& chess) override;

private:
    void TabChanged(const std::string& tab); // remembers it for the way back
    void Explain();
    void OpenShop();
    void ShowRewards();
};

void AddChessRanking();
void HandleChessRanking(const proto::MsgPvpLeaderBoardRsp& answer);

} // namespace kelmor
