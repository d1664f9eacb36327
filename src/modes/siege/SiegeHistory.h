#pragma once

#include "battle/report/FightHistory.h"
#include "engine/Singleton.h"
#include "net/Pending.h"

namespace kelmor
{

// The player's raids and the raids on the player's city, each with its fights.
class SiegeBattleHistoryMgr : public Singleton<SiegeBattleHistoryMgr>, public IPvpHistoryInfoProvider
{
    PLAIN_COMPONENT(SiegeBattleHistoryMgr)

    Outcome<Answer> RequestUpdateHistory() override { return m_update.Join<proto::MSG_SIEGE_HISTORY_REQ>(); }
    const Fights& GetAttackHistoryList() const override { return m_attackList; }
    const Fights& GetDefendHistoryList() const override { return m_defendList; }
    int rank() const override { return 0; }
    int rating() const override;
    void HandleHistory(const proto::MsgSiegeHistoryRsp& answer);

private:
    using Fight = std::shared_ptr<const UIReplayInfo>;
    Fight Entry(const proto::SiegeBattleHistory& raid, bool isDefence) const;
    Fight EntryOfFight(const proto::SiegeBattleHistory& raid, const proto::SingleSiegeBattle& battle, bool isDefence) const;
    Fight Find(std::int64_t battleId) const; // null: none of them
    Fights m_attackList, m_defendList;
    Pending m_update;
};

} // namespace kelmor
