#pragma once

#include "battle/report/FightHistory.h"
#include "engine/Singleton.h"
#include "net/Pending.h"
#include "proto/battle.pb.h"

namespace kelmor
{

// The player's fights in the arena, and what can be done with each.
//     game.nodes.Add(ContextNodeType::PvpHistory, {.passby = &BattleHistoryMgr::Instance});
class BattleHistoryMgr : public Singleton<BattleHistoryMgr>, public IPvpHistoryInfoProvider
{
    PLAIN_COMPONENT(BattleHistoryMgr)

    Outcome<Answer> RequestUpdateHistory() override; // also the player's rank
    const Fights& GetAttackHistoryList() const override { return m_attackList; }
    const Fights& GetDefendHistoryList() const override { return m_defendList; }
    int rank() const override;
    int rating() const override;
    bool HasUnseenDefences() const override;
    void SeeDefences() override;

    std::shared_ptr<const UIReplayInfo> GetDetail(std::int64_t battleId) const; // null: none of them
    void HandleCombatBattleListRsp(const proto::MsgCombatBattleListRsp& answer);
    // For a fight of any list; null: it no longer exists.
    static void Share(const std::shared_ptr<const UIReplayInfo>& fight);
    Process ShowStats(std::shared_ptr<const UIReplayInfo> fight);
    static void OpenMenu(const std::shared_ptr<const UIReplayInfo>& fight); // of the opponent
    // A fight that another player has shared in the chat.
    Process RequestCombatReplaySummary(std::string userId, std::int64_t battleId);

protected:
    void Created() override;

private:
    void RankChanged() { onHistoryUpdateComplete(); }
    using Fight = std::shared_ptr<const UIReplayInfo>;
    Fight Entry(std::string_view user, const proto::PvpBattleHistory& battle, bool isDefence);
    void Avenge(std::int64_t battleId);
    Process Report(std::int64_t battleId);
    Fights m_attackList, m_defendList;
    Pending m_update, m_report;
};

} // namespace kelmor
