#pragma once

#include "battle/Plan.h"
#include "battle/report/PvpTeamPanel.h"
#include "engine/Singleton.h"
#include "modes/arena/ArenaRows.h"
#include "net/Pending.h"

namespace kelmor
{

// An opponent's team before a fight, and the price of an attack.
struct UIPVPPlayerTeamInfo : UIPVPTeamBaseInfo
{
    std::string playerID;
    int fightCost = 0;
};

// The arena: opponents, tickets and the rewards of the player's league. Opponents are identified by their player id, because
// the server's list may change at any time.
//     On(PvpMgr::Instance().OnPvpMatchRefresh, &Self::ShowOpponents);
//     PvpMgr::Fight(opponent.playerID);                               opens the team
class PvpMgr : public Singleton<PvpMgr>
{
    PLAIN_COMPONENT(PvpMgr)

    // ---- leagues
    static std::vector<const PvpTiresInfo*> GetTires(proto::LeagueType league); // in the sheet's order
    static const PvpLeagueInfo* GetLeagueInfo(proto::LeagueType league);        // null: there is no row
    static int GetRefillCost(int count);                                        // gems; 0: none is offered
    static proto::LeagueType OwnLeague();
    static bool OpenPVP(); // false: the arena is locked, and the player has been told why

    // ---- opponents
    std::vector<UIPVPPlayerTeamInfo> GetMatchList() const;
    const proto::CombatOpponentInfo* FindOpponent(std::string_view playerId) const; // null: not in the list any more
    static UIPVPPlayerTeamInfo CreatePvpPlayerTeamInfo(const proto::CombatOpponentInfo& opponent);
    static UIPVPPlayerTeamInfo GetOwnTeam(); // the player's defence
    Outcome<Answer> RequestOpponents();      // requests the current opponents
    int RefreshCost() const;                 // of others, in gold
    bool Refresh();                          // false: too expensive; the player has been told
    Event<> OnPvpMatchRefresh;

    // ---- tries
    static int Tickets();
    Outcome<Answer> AskRefills(); // requests the number of purchases
    Process Refill();

    // ---- fights. Each of these opens the team.
    bool Fight(const std::string& playerId);                          // against an opponent of the list
    Process AskToChallenge(std::string playerId);                     // against a player of the ranking, for gems
    bool Revenge(std::int64_t battleId, const std::string& attacker); // for an attack in the history
    Process AskToTest(std::string ally);                              // costs nothing, and changes nothing

    // ---- the tower of the defence
    static bool TowerLocked();
    static bool EditTower();

    void HandleOpponents(proto::MsgCombatOpponentListRsp& answer);
    void HandlePvpRefillResponse(const proto::MsgPvpRefillRsp& answer) { m_refills = answer.nowCount; }

private:
    bool HasTickets(int count = 1); // otherwise offers more
    bool Challenge(const proto::CombatOpponentInfo& better);
    int PlaceOf(std::string_view playerId) const; // in the server's list; below 0: not in the list any more
    std::vector<proto::CombatOpponentInfo> m_opponents;
    int m_refills = 0;
    Pending m_list, m_refill, m_challenge;
};

} // namespace kelmor
