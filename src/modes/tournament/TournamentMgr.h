#pragma once

#include "battle/Plan.h"
#include "engine/Singleton.h"
#include "modes/tournament/TournamentRows.h"
#include "net/Pending.h"

namespace kelmor
{

struct ChatLine;

// Prizes and the fee. Prizes that the server sends replace those of the sheet.
class TournamentResMgr
{
public:
    static const ResTournamentCost& GetCost(proto::TournamentTitle title);
    static std::vector<ResTournamentReward> GetTournamentRewards(); // with the number of players for each
    static ResTournamentReward GetTournamentReward(proto::TournamentTitle title);
    static void SetServerRewards(std::vector<proto::TournamentRewardInfo> rewards);
};

// The tournament: the bracket, the player's match and the heroes for it. The server leads it. Heroes are lent by the server;
// the player's own never fight here.
//     On(TournamentMgr::Instance().OnUpdate, &Self::Refresh);
//     if (const auto* squad = tournament.GetLastSquad(); squad && squad->squadPhase == TSP_BAN) ...
class TournamentMgr : public Singleton<TournamentMgr>
{
    PLAIN_COMPONENT(TournamentMgr)
public:
    static constexpr int ClientReduceTime = 3; // seconds that a defence needs to arrive in time
    static constexpr int ClientReportTime = 5; // the same for the result of a fight
    static bool CheckEnable();                 // the player's level is high enough
    static int GetMaxApplyCount();             // heroes in an application
    void OpenView();                           // the choice of heroes, or the bracket

    // ---- state
    proto::TournamentGlobalPhase GetTournamentPhase() const { return m_now.phase; }
    int GetParticipantsCount() const { return m_now.participantsCount; }
    bool HasApply() const { return m_hasApplied; }
    bool HasBegun() const; // the server may announce a tournament in advance
    bool GetTournamentActive() const;
    bool IsNotice() const;                    // the player could apply
    bool IsFree(std::string_view hero) const; // the player can only play this hero in tournaments
    const Deadline& ApplyEnd() const { return m_applyEnd; }
    // Until when heroes can be chosen. For players who take part, it ends earlier, so that a changed choice arrives in time.
    const Deadline& ChooseUntil() const { return m_hasApplied ? m_changeEnd : m_applyEnd; }
    Deadline GetRemaining() const; // of the current step, or until the next tournament
    const proto::TournamentField& Field() const { return *m_now.field; }

    // ---- the player's matches; null if there is none
    const proto::TournamentSquad* GetLastSquad() const; // the current one; until the next opponent is known, the one before
    const proto::TournamentSquad* GetSquadByFieldPhase(proto::TournamentFieldPhase round) const;
    const proto::TournamentParticipant* GetOwnParticipantByFieldPhase(proto::TournamentFieldPhase round) const;
    const proto::TournamentParticipant* GetLastOwnInfo() const;
    const proto::TournamentParticipant* GetLastOppInfo() const;
    const proto::TournamentParticipant* GetPersonData() const; // the player's application, until there is a match
    proto::TournamentFieldPhase GetLastPhaseByUserId(std::string_view userId) const; // one more for the winner of that round
    Deadline StepEnd(proto::TournamentSquadPhase step) const;
    // Until when a defence can be placed, and an attack fought. Passed if that step isn't running.
    const Deadline& PlaceUntil() const { return m_placeUntil; }
    const Deadline& FightUntil() const { return m_fightUntil; }
    bool CanRetreat() const;

    // ---- actions
    Outcome<Answer> SendUpdate();
    Outcome<Answer> SendFieldDetail() { return m_detail.Join<proto::MSG_TOURNAMENT_FIELD_DETAIL_REQ>(); }
    // Costs the fee; changing the choice is free. Afterwards the tournament's page opens, unless the player goes on choosing.
    Process Apply(std::vector<proto::TournamentApplySelectedHero> heroes, bool goesOn = false);
    bool HeroBanSelected(const std::string& id); // the latest two are kept
    const std::vector<std::string>& Bans() const { return m_bans; }
    Outcome<Answer> SendBan() { return m_deed.Call<proto::MSG_TOURNAMENT_BAN_REQ>({.heroes = m_bans}); }
    static bool EditDefendTeam(int slot);
    Outcome<Answer> SendDeploy() { return m_deed.Call<proto::MSG_TOURNAMENT_DEPLOY_REQ>(); }
    bool EnterEdit(int defenderPos); // to the team that attacks this defence
    Process Retreat();
    bool HasPrize() const;
    void ReqRewards(); // if the player has a prize

    // ---- heroes for attacks and defences; valid during one match
    BattlePlan AttackOn(int defenderPos) const;
    static BattlePlan DefencePlan(const std::string& slot);
    proto::DefenderInfo DefenceAt(const std::string& slot) const;

    // ---- answers
    void HandleUpdate(proto::MsgTournamentUpdateRsp& answer);
    void HandleApply(proto::MsgTournamentApplyRsp& answer);
    template <class Answer>
    void HandleField(Answer& answer)
    {
        SetField(std::move(answer.field), answer.banTime, answer.depolyTime, answer.battleTime);
        if (m_now.field->phase == proto::TFP_END && m_now.endTime < 1) SendUpdate(); // only that answer has the end
    }
    static void HandleRewards(const proto::MsgTournamentRewardRsp& answer);
    static bool MayApplyFor(const ChatLine& news); // whether the announced tournament still takes players
    void Reload(const ChatLine& news);             // another tournament has begun
    Event<> OnUpdate;

protected:
    void AppPaused() override { BanInTime(); } // the time may be over before the player comes back

private:
    void SetField(proto::Opt<proto::TournamentField> field, int ban, int deploy, int battle);
    void Begins();
    void Remind();
    void Tell5() { TellMinutes(5); }
    void Tell1() { TellMinutes(1); }
    void TellMinutes(int minutes);
    void NotificationForPromotion() const;
    void CheckTournamentSate() const;
    void BanInTime();
    void IntervalUpdate();

    proto::MsgTournamentUpdateRsp m_now;
    Deadline m_applyEnd, m_changeEnd, m_banEnd, m_deployEnd, m_battleEnd, m_placeUntil, m_fightUntil;
    bool m_hasApplied = false;
    std::vector<std::string> m_bans;
    Pending m_update, m_detail, m_deed, m_rewards;
};
using ITournamentInfoProvider = TournamentMgr;

} // namespace kelmor
