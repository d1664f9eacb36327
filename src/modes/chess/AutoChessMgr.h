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

// Battle chess: from the hall to the board, from there into a fight, and what it brings.
//     AutoChessMgr::Instance().EnterBoard();          his pieces stand there before the server is asked for an enemy
class AutoChessMgr : public Singleton<AutoChessMgr>
{
    PLAIN_COMPONENT(AutoChessMgr)

    ChessBoard& Board() { return m_board; }
    Event<> OnUpdate; // of anything

    static proto::ACLeagueType OwnLeague();
    static const AutoChessTiresInfo* LeagueRow(proto::ACLeagueType league);
    static int Tokens();
    static int MaxTokens();
    const Deadline& ResetTime() const { return m_reset; }
    static std::vector<RewardTier> GetRewardList(proto::ACLeagueType league);
    Process Refill();
    // As he stands on the board; else as he is bought.
    static void Explain(std::string_view heroId, ChessHero& chess);

    bool EnterBoard();
    void LeaveBoard();
    Process Fight();
    bool IsWaiting() const { return m_isWaiting; } // for an enemy
    bool Refresh();                                // other cards, for coins
    static int RefreshCost();

    void Load(const std::vector<proto::AutoChessHeroInfo>& pieces, std::optional<int> coins);
    void SetReset(std::int64_t milliseconds);
    void HandleSync(const proto::MsgAutoChessSyncRsp& answer);
    void HandleRefresh(const proto::MsgAutoChessRefreshRsp& answer);

protected:
    void Created() override;

private:
    void SetCoins(int coins);
    void Reject();
    void NoteCells();
    bool IsOnBoard() const;
    ChessBoard m_board;
    Deadline m_reset;
    bool m_isWaiting = false;
    double m_refreshed = -1000; // real seconds
    Pending m_fight, m_refill;
};

} // namespace kelmor
