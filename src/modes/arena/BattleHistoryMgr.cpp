#include "modes/arena/BattleHistoryMgr.h"

#include "battle/flow/CombatMgr.h"
#include "battle/report/CombatReport.h"
#include "battle/report/Sharing.h"
#include "core/Nodes.h"
#include "core/WorldNotice.h"
#include "modes/arena/PvpMgr.h"
#include "player/Player.h"
#include "social/Leagues.h"
#include "social/chat/ChatDialogs.h"
#include "ui/Notices.h"
#include "ui/Seen.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

// ---- the lists

void BattleHistoryMgr::Created() { On(Leagues<Pvp>::onUpdate, &Self::RankChanged); }

Outcome<Answer> BattleHistoryMgr::RequestUpdateHistory()
{
    if (PvpMgr::OwnLeague() > 0) Leagues<Pvp>::Ask(Leagues<Pvp>::OwnTab());
    return m_update.Join<MSG_COMBAT_BATTLE_LIST_REQ>();
}

void BattleHistoryMgr::HandleCombatBattleListRsp(const MsgCombatBattleListRsp& answer)
{
    const std::string own = Me().UserId();
    const auto fill = [this](Fights& list, const auto& battles, const auto& user, bool areDefences) {
        list.clear();
        for (const PvpBattleHistory& battle : battles) list.push_back(Entry(user(battle), battle, areDefences));
        std::ranges::stable_sort(list, std::greater(), [](const Fight& fight) { return fight->battleEndTime; });
    };
    const std::int64_t latest = m_defendList.empty() ? 0 : m_defendList.front()->battleEndTime;
    // NOLINTNEXTLINE(performance-no-automatic-move)
    fill(m_attackList, answer.pvpAttackHistory, [&](const PvpBattleHistory&) { return own; }, false);
    fill(m_defendList, answer.pvpDefendHistory, [](const PvpBattleHistory& battle) { return battle.opponentId; }, true);
    if (m_attackList.empty() && m_defendList.empty()) Log("No Battles found.  Get out there and fight!");
    // The server sends the list unasked after an attack. One may also happen while the player looks at the list.
    const bool isAttacked = latest > 0 && !m_defendList.empty() && m_defendList.front()->battleEndTime > latest;
    if (isAttacked || !m_update.IsBusy()) {
        Me().isNotice = true;
        Notices::Touch("PvpHistory");
    }
    onHistoryUpdateComplete();
}

std::shared_ptr<const UIReplayInfo> BattleHistoryMgr::GetDetail(std::int64_t battleId) const
{
    for (const Fights* list : {&m_attackList, &m_defendList})
        for (const Fight& fight : *list)
            if (fight->battleId == battleId) return fight;
    return nullptr;
}

int BattleHistoryMgr::rank() const { return Me().pvpInfo.rank; }
int BattleHistoryMgr::rating() const { return Me().pvpInfo.rating; }

bool BattleHistoryMgr::HasUnseenDefences() const { return Me().isNotice; }

void BattleHistoryMgr::SeeDefences()
{
    if (!std::exchange(Me().isNotice, false)) return;
    Send<MSG_PVP_HASLOOKED_REQ>({.hasLooked = true});
    Notices::Touch("PvpHistory");
}

// ---- what can be done with each

// The actions look up the fight by its id, because the list may have been replaced.
BattleHistoryMgr::Fight BattleHistoryMgr::Entry(std::string_view user, const PvpBattleHistory& battle, bool isDefence)
{
    const auto fight = std::make_shared<UIReplayInfo>(user, battle);
    if (isDefence) fight->SetDefender();
    const std::int64_t id = fight->battleId;
    fight->replayCallback = [this, id] {
        CombatMgr::Instance().RequestCombatReplay(id, RM_HistoryReplay, GetDetail(id), true);
    };
    fight->statsCallback = [this, id] { ShowStats(GetDetail(id)); };
    fight->cheatReportCallback = [this, id] { Report(id); };
    fight->subMenuCallback = [this, id] { OpenMenu(GetDetail(id)); };
    if (WorldChat::s_current) fight->shareCallback = [this, id] { Share(GetDetail(id)); };
    if (isDefence) fight->revengeCallback = [this, id] { Avenge(id); };
    return fight;
}

void BattleHistoryMgr::OpenMenu(const std::shared_ptr<const UIReplayInfo>& fight)
{
    if (!fight) return;
    const UIReplayPlayerInfo& other = fight->Opponent();
    const std::string& known = fight->isDefender ? fight->revengeId : fight->opponentUserId;
    Show(RemoteUserMenuInfo{.UserId = known.empty() ? other.userId : known,
                            .UserName = other.name,
                            .UserPortrait = other.icon,
                            .UserFrame = other.iconFrame,
                            .UserLevel = other.level,
                            .ShowsLike = false,
                            .MailPanel = ""});
}

// Can be called from the list or during the replay of the fight, which ends first.
void BattleHistoryMgr::Avenge(std::int64_t battleId)
{
    const Fight fight = GetDetail(battleId);
    if (!fight) return;
    if (ClientContext::Instance().GetStackTopType() == ContextNodeType::Battle) CombatMgr::Instance().Leave();
    PvpMgr::Instance().Revenge(battleId, fight->revengeId);
}

void BattleHistoryMgr::Share(const Fight& fight)
{
    if (!fight) return;
    const std::string name = Text("BATTLE_HISTORY_VS", {fight->attacker.name, fight->defender.name}).Shown();
    const bool isArena = fight->mode == BATTLE_MODE_SIEGE; // the server finds others by their number alone
    ShareReplay(isArena ? GetReplayLink(fight->userId, fight->battleId, name)
                        : InstantReplay(fight->battleId, fight->mode, name),
                name);
}

// Calculates the statistics from the log, without showing the fight.
Process BattleHistoryMgr::ShowStats(Fight fight)
{
    if (!fight) co_return;
    const auto mode =
        fight->mode == BATTLE_MODE_CITY_SIEGE ? RM_InstantReplay : RM_HistoryReplay; // only the arena has a history
    const Sight before;
    const Answer answer = co_await Send<MSG_COMBAT_REPLAY_REQ>({.battleId = fight->battleId, .replayMode = mode});
    if (!answer || !before.IsSeen() || !CombatMgr::Instance().IsIdle()) co_return;
    UICombatReportStats stats = GetStatsOfLog(*answer.Get<MSG_COMBAT_REPLAY_RSP>().replayData);
    stats.battleId = fight->battleId;
    stats.playerName = fight->attacker.name;
    stats.opponentName = fight->defender.name;
    if (fight->isDefender) { // the player is always on the same side
        std::swap(stats.playerName, stats.opponentName);
        std::swap(stats.playerHeroes, stats.opponentHeros);
        std::swap(stats.playerDamageSummary, stats.opponentDamageSummary);
        std::swap(stats.playerHealingSummary, stats.opponentHealingSummary);
    }
    stats.canShare = static_cast<bool>(fight->shareCallback);
    stats.canAvenge = fight->CanAvenge();
    const StatsWish wish = co_await Show(std::move(stats), "screen_history_btn_stats");
    if (wish == StatsWish::Replay) fight->replayCallback();
    if (wish == StatsWish::Share) fight->shareCallback();
    if (wish == StatsWish::Revenge) fight->revengeCallback();
}

Process BattleHistoryMgr::Report(std::int64_t battleId)
{
    const auto turn = m_report.Take();
    if (!turn) co_return;
    if (!co_await Ask("REPLAY/CHEAT_REPORT_TITLE", "REPLAY/CHEAT_REPORT_CONTENT", {.yes = "REPLAY/CHEAT_REPORT"})) co_return;
    if (!co_await m_report.Call<MSG_CHEAT_REPORT_REQ>({.battleId = battleId})) co_return;
    for (Fights* list : {&m_attackList, &m_defendList})
        for (Fight& fight : *list) {
            if (fight->battleId != battleId) continue;
            const auto reported = std::make_shared<UIReplayInfo>(*fight);
            reported->hasBeenReported = true;
            fight = reported;
        }
    onHistoryUpdateComplete();
}

Process BattleHistoryMgr::RequestCombatReplaySummary(std::string userId, std::int64_t battleId)
{
    const Sight before;
    const Answer answer = co_await Send<MSG_COMBAT_REPLAY_SUMMARY_REQ>({.userId = userId, .battleId = battleId});
    const MsgCombatReplaySummaryRsp& told = answer.Get<MSG_COMBAT_REPLAY_SUMMARY_RSP>();
    if (answer && told.pvpBattleHistory.Has() && before.IsSeen()) {
        UIReplayInfo fight(told.userId, *told.pvpBattleHistory);
        fight.revengeId.clear();
        if (fight.defender.userId == Me().UserId()) fight.SetDefender(); // the result is the attacker's
        ShowDialog("ReplayInfo", std::move(fight));
    }
}

} // namespace kelmor
