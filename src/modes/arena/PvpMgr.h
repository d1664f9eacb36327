#pragma once

#include "battle/Plan.h"
#include "battle/report/PvpTeamPanel.h"
#include "engine/Singleton.h"
#include "modes/arena/ArenaRows.h"
#include "net/Pending.h"

namespace kelmor
{

// Somebody's team before a fight, and what an attack on it costs.
struct UIPVPPlayerTeamInfo : UIPVPTeamBaseInfo
{
    std::string playerID;
    int fightCost = 0;
};

// The arena: whom the player may attack, with what, and what his league brings. Opponents are known by who they are; the
// server's list of them may change at any time.
//     On(PvpMgr::Instance().OnPvpMatchRefresh, &Self::ShowOpponents);
//     PvpMgr::Fight(opponent.playerID);                               on to the team that goes
class PvpMgr : public Singleton<PvpMgr>
{
    PLAIN_COMPONENT(PvpMgr)

    // ---- leagues
    static std::vector<const PvpTiresInfo*> GetTires(proto::LeagueType league); // in the sheet's order
    static const PvpLeagueInfo* GetLeagueInfo(proto::LeagueType league);        // null: there is no row
    static int GetRefillCost(int count);                                        // gems; 0: none is offered
    static proto::LeagueType OwnLeague();
    static bool OpenPVP(); // false, and the player knows why: he may not fight there yet

    // ---- who is offered
    std::vector<UIPVPPlayerTeamInfo> GetMatchList() const;
    const proto::CombatOpponentInfo* FindOpponent(std::string_view playerId) const; // null: no more
    static UIPVPPlayerTeamInfo CreatePvpPlayerTeamInfo(const proto::CombatOpponentInfo& opponent);
    static UIPVPPlayerTeamInfo GetOwnTeam(); // those who defend him
    Outcome<Answer> RequestOpponents();      // those who were offered last
    int RefreshCost() const;                 // of others, in gold
    bool Refresh();                          // false: he can't pay it, and was told
    Event<> OnPvpMatchRefresh;

    // ---- tries
    static int Tickets();
    Outcome<Answer> AskRefills(); // how often he has bought some
    Process Refill();

    // ---- fights. Each leads to the team that goes.
    bool Fight(const std::string& playerId);                          // one of those who are offered
    Process AskToChallenge(std::string playerId);                     // of the ranking, for gems
    bool Revenge(std::int64_t battleId, const std::string& attacker); // for a defence of the history
    Process AskToTest(std::string ally);                              // costs nothing, and changes nothing

    // ---- the tower that stands among the defenders
    static bool TowerLocked();
    static bool EditTower();

    void HandleOpponents(proto::MsgCombatOpponentListRsp& answer);
    void HandlePvpRefillResponse(const proto::MsgPvpRefillRsp& answer) { m_refills = answer.nowCount; }

private:
    bool HasTicket();
    bool Challenge(const proto::CombatOpponentInfo& better);
    int PlaceOf(std::string_view playerId) const; // in the server's list; below 0: he isn't offered any more
    std::vector<proto::CombatOpponentInfo> m_opponents;
    int m_refills = 0;
    Pending m_list, m_refill, m_challenge;
};

} // namespace kelmor
