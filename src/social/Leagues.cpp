#include "social/Leagues.h"

#include "config/Session.h"
#include "net/PlayerMessage.h"
#include "platform/Trace.h"
#include "player/PlayerMgr.h"
#include "ui/UIUtility.h"

#include <map>

namespace kelmor
{
using namespace proto;

namespace
{
Session<std::map<std::pair<PvpType, int>, std::vector<PvpLeaderBoardEntry>>> s_boards; // by game and league

std::string Number(int count) { return count > 0 ? UIUtility::NumFormat(count) : std::string(); }

// One for each column: chess also counts the heroes that were beaten.
std::vector<std::string> ValuesOf(PvpType game, int rating, int beaten)
{
    std::vector<std::string> values{Number(rating)};
    if (game == AutoChess) values.push_back(Number(beaten));
    return values;
}
} // namespace

void TraceRank(std::string_view event, int before, int now)
{
    if (now == before) return;
    Trace(std::string(event), {{"new_rank", std::to_string(now)}, {"change_value", std::to_string(now - before)}});
}

Player::PvpInfo& detail::OwnPlace(PvpType game) { return game == AutoChess ? Me().autoChessInfo : Me().pvpInfo; }

Outcome<Answer> detail::AskForLeague(PvpType game, int tab)
{
    return PlayerMessage::SendPvpLeaderBoardReq(LeagueOf(tab), game);
}

std::vector<RankingLine> detail::LeagueRows(PvpType game, int tab)
{
    std::vector<RankingLine> lines;
    for (const PvpLeaderBoardEntry& entry : (*s_boards)[{game, LeagueOf(tab)}])
        lines.push_back(
            {.playerId = entry.userId, .place = entry.rank, .values = ValuesOf(game, entry.rating, entry.casualty)});
    return lines;
}

RankingLine detail::OwnLeagueRow(PvpType game)
{
    const Player::PvpInfo& own = OwnPlace(game);
    if (own.rank < 1) return {};
    return {.playerId = Me().UserId(), .place = own.rank, .values = ValuesOf(game, own.rating, own.autoChessCasualty)};
}

// A second answer for a league replaces the first.
bool detail::KeepLeague(PvpType game, const MsgPvpLeaderBoardRsp& answer)
{
    Player::PvpInfo& own = OwnPlace(game);
    if (answer.pvpType != game) return false;
    TraceRank(game == AutoChess ? "player_autochess_rank_change" : "player_pvp_rank_change", own.rank, answer.rank);
    own.rank = answer.rank;
    own.rating = answer.rating;
    own.pvpLevel = answer.ownPvpLevel;
    for (const PvpLeaderBoardEntry& entry : answer.pvpLeaderBoard)
        if (entry.userId == Me().UserId()) own.autoChessCasualty = entry.casualty;
    KnowThoseOn(answer.pvpLeaderBoard);
    if (answer.pvpLevel > 0) {
        (*s_boards)[{game, answer.pvpLevel}] = answer.pvpLeaderBoard;
    } else { // one list for all leagues
        std::erase_if(*s_boards, [game](const auto& board) { return board.first.first == game; });
        for (const PvpLeaderBoardEntry& entry : answer.pvpLeaderBoard) (*s_boards)[{game, entry.pvpLevel}].push_back(entry);
    }
    return true;
}

} // namespace kelmor
