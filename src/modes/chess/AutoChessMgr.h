#pragma once

#include "config/Deadline.h"
#include "engine/Singleton.h"
#include "modes/chess/ChessBoard.h"
#include "net/Pending.h"
#include "proto/battle.pb.h"
#include "ui/RewardTiers.h"

namespace kelmor
{

struct ChessHero;

// Battle chess: the state of the board, the way to it and from there into a fight.
//     AutoChessMgr::Instance().EnterBoard();          shows the player's pieces; the server names the opponent later
class AutoChessMgr : public Singleton<AutoChessMgr>
{
    PLAIN_COMPONENT(AutoChessMgr)

    ChessBoard& Board() { return m_board; }
    Event<> OnUpdate; // any of this has changed

    static proto::ACLeagueType OwnLeague();
    static const AutoChessTiresInfo* LeagueRow(proto::ACLeagueType league);
    static int Tokens();
    static int MaxTokens();
    const Deadline& ResetTime() const { return m_reset; }
    static std::vector<RewardTier> GetRewardList(proto::ACLeagueType league);
    Process Refill();
    // Fills in the hero with the stars of the player's piece, or with one star if there is none.
    static void Explain(std::string_view heroId, ChessHero& chess);

    bool EnterBoard();
    void LeaveBoard();
    Process Fight();
    bool IsWaiting() const { return m_isWaiting; }  // for an opponent
    bool IsBusy() const { return m_deed.IsBusy(); } // a request is pending: no piece can be moved
    Process Refresh();                              // buys other cards
    static int RefreshCost();

    void Load(const std::vector<proto::AutoChessHeroInfo>& pieces, std::optional<int> coins);
    void SetReset(std::int64_t milliseconds);
    void HandleSync(const proto::MsgAutoChessSyncRsp& answer);
    void HandleRefresh(const proto::MsgAutoChessRefreshRsp& answer);
    void HandleCombatEnd(const proto::MsgCombatEndRsp& end);

protected:
    void Created() override;
    void AppPaused() override; // the game may not come back

private:
    void SetCoins(int coins);
    void Reject();
    void NoteCells();
    void SendBoard();
    void AskAfterReset();
    bool IsOnBoard() const;
    bool IsHeld() const; // shortly before a reset no fight begins
    ChessBoard m_board;
    Deadline m_reset;
    bool m_isWaiting = false;
    double m_refreshed = -1000, m_fought = -1000; // real seconds
    Pending m_deed, m_refill;
};

} // namespace kelmor
