#pragma once

#include "battle/Plan.h"
#include "engine/Singleton.h"
#include "modes/tournament/TournamentRows.h"
#include "net/Pending.h"

namespace kelmor
{

struct ChatLine;

// Prizes and the fee. The server may say other prizes.
class TournamentResMgr
{
public:
    static const ResTournamentCost& GetCost(proto::TournamentTitle title);
    static std::vector<ResTournamentReward> GetTournamentRewards(); // all, with how many receive each
    static ResTournamentReward GetTournamentReward(proto::TournamentTitle title);
    static void SetServerRewards(std::vector<proto::TournamentRewardInfo> rewards);
};

// The tournament: who still plays, what the player's match asks of him now, and whom he may use. The server leads it; heroes
// are those that it has lent, never the player's own.
//     On(TournamentMgr::Instance().OnUpdate, &Self::Refresh);
//     if (const auto* squad = tournament.GetLastSquad(); squad && squad->squadPhase == TSP_BAN) ...
class TournamentMgr : public Singleton<TournamentMgr>
{
    PLAIN_COMPONENT(TournamentMgr)
public:
    static constexpr int ClientReduceTime = 3; // seconds that a defence needs to arrive in time
    static bool CheckEnable();                 // it is there for this player
    static int GetMaxApplyCount();             // heroes that he brings
    void OpenView();                           // where he stands: the choice of heroes, or the field

    // ---- the whole of it
    proto::TournamentGlobalPhase GetTournamentPhase() const { return m_now.phase; }
    int GetParticipantsCount() const { return m_now.participantsCount; }
    bool HasApply() const { return m_hasApplied; }
    bool GetTournamentActive() const;
    bool IsNotice() const;                    // he could take part
    bool IsFree(std::string_view hero) const; // only here
    const Deadline& ApplyEnd() const { return m_applyEnd; }
    Deadline GetRemaining() const; // of whatever is on now
    const proto::TournamentField& Field() const { return *m_now.field; }

    // ---- the player's matches. Null: there is none.
    const proto::TournamentSquad* GetLastSquad() const; // his present one; the last one until the next opponent is known
    const proto::TournamentSquad* GetSquadByFieldPhase(proto::TournamentFieldPhase round) const;
    const proto::TournamentParticipant* GetOwnParticipantByFieldPhase(proto::TournamentFieldPhase round) const;
    const proto::TournamentParticipant* GetLastOwnInfo() const;
    const proto::TournamentParticipant* GetLastOppInfo() const;
    const proto::TournamentParticipant* GetPersonData() const;                       // as he has applied, until he has a match
    proto::TournamentFieldPhase GetLastPhaseByUserId(std::string_view userId) const; // one further for whoever has won there
    Deadline StepEnd(proto::TournamentSquadPhase step) const;
    bool CanRetreat() const;

    // ---- what he does
    Outcome<Answer> SendUpdate();
    void RefreshOnEntry(); // unless it has just been told
    Outcome<Answer> SendFieldDetail() { return m_detail.Join<proto::MSG_TOURNAMENT_FIELD_DETAIL_REQ>(); }
    Process Apply(std::vector<proto::TournamentApplySelectedHero> heroes); // for the fee; another choice is free
    bool HeroBanSelected(const std::string& id);                           // the latest two count
    const std::vector<std::string>& Bans() const { return m_bans; }
    Outcome<Answer> SendBan() { return m_deed.Call<proto::MSG_TOURNAMENT_BAN_REQ>({.heroes = m_bans}); }
    static bool EditDefendTeam(int slot);
    Outcome<Answer> SendDeploy() { return m_deed.Call<proto::MSG_TOURNAMENT_DEPLOY_REQ>(); }
    bool EnterEdit(int defenderPos); // to whoever attacks it
    Process Retreat();
    void ReqRewards(); // once they wait for him

    // ---- whom he may use. They are gone with the match.
    BattlePlan AttackOn(int defenderPos) const;
    static BattlePlan DefencePlan(const std::string& slot);
    proto::DefenderInfo DefenceAt(const std::string& slot) const;

    // ---- what the server tells
    void HandleUpdate(proto::MsgTournamentUpdateRsp& answer);
    void HandleApply(proto::MsgTournamentApplyRsp& answer);
    template <class Answer>
    void HandleField(Answer& answer)
    {
        SetField(std::move(answer.field), answer.banTime, answer.depolyTime, answer.battleTime);
    }
    static void HandleRewards(const proto::MsgTournamentRewardRsp& answer);
    static bool MayApplyFor(const ChatLine& news); // whether the announced tournament still takes players
    void Reload(const ChatLine& news);             // there is another one
    Event<> OnUpdate;

private:
    void SetField(proto::Opt<proto::TournamentField> field, int ban, int deploy, int battle);
    void Remind();
    void Tell5() { TellMinutes(5); }
    void Tell1() { TellMinutes(1); }
    void TellMinutes(int minutes);
    void NotificationForPromotion() const;
    void CheckTournamentSate() const;
    void IntervalUpdate();

    proto::MsgTournamentUpdateRsp m_now;
    Deadline m_applyEnd, m_banEnd, m_deployEnd, m_battleEnd;
    bool m_hasApplied = false;
    double m_toldAt = -1e9; // real seconds
    std::vector<std::string> m_bans;
    Pending m_update, m_detail, m_deed, m_rewards;
};
using ITournamentInfoProvider = TournamentMgr;

} // namespace kelmor
