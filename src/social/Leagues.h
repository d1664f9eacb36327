#pragma once

#include "player/Player.h"
#include "proto/pvp.pb.h"
#include "social/Rankings.h"

namespace kelmor
{

// The rankings of a mode with leagues. Each league has a tab. The server sends one league at a time, together with the player's
// own place.
//     using Arena = Leagues<proto::Pvp>;
//     AddRankingBoard({.tabs = …, .ask = &Arena::Ask, .rows = &Arena::Rows, .own = &Arena::Own, .firstTab = &Arena::OwnTab,
//                      .onUpdate = &Arena::onUpdate});
//     if (!Arena::Keep(answer)) return;                               the answer was for another mode
namespace detail
{
constexpr int LeagueOf(int tab) { return tab + 1; } // 0 is none
Player::PvpInfo& OwnPlace(proto::PvpType game);
Outcome<Answer> AskForLeague(proto::PvpType game, int tab);
std::vector<RankingLine> LeagueRows(proto::PvpType game, int tab);
RankingLine OwnLeagueRow(proto::PvpType game);
bool KeepLeague(proto::PvpType game, const proto::MsgPvpLeaderBoardRsp& answer);
} // namespace detail

void TraceRank(std::string_view event, int before, int now); // nothing, if it is the same

template <proto::PvpType game>
struct Leagues
{
    static int OwnTab() { return std::max(detail::OwnPlace(game).pvpLevel - 1, 0); }
    static int LeagueOf(int tab) { return detail::LeagueOf(tab); }
    static Outcome<Answer> Ask(int tab) { return detail::AskForLeague(game, tab); }
    static std::vector<RankingLine> Rows(int tab) { return detail::LeagueRows(game, tab); }
    static RankingLine Own(int tab) { return tab == OwnTab() ? detail::OwnLeagueRow(game) : RankingLine(); }
    static bool Keep(const proto::MsgPvpLeaderBoardRsp& answer)
    {
        if (!detail::KeepLeague(game, answer)) return false;
        onUpdate();
        return true;
    }
    inline static Event<> onUpdate;
};

} // namespace kelmor
