#pragma once

#include "battle/flow/Replays.h"
#include "battle/report/CombatReport.h"
#include "config/SheetTable.h"
#include "net/Send.h"
#include "proto/battle_log.pb.h"

#include <memory>

// What a channel shows, as the server tells it.
namespace kelmor
{

struct TVChannelRes
{
    int Id = -1;
    std::string NameLocKey;
    std::string ChatChannel; // the part of the chat room's name that is its own
};
const TVChannelRes& GetTVChannel(int id); // for an unknown one: without name and chat

// A match, and who comes next. The log is read once, and shared by all who look at it.
struct TVUIData
{
    UIReplayPlayerInfo PlayerInfo, EnemyInfo;
    std::string NextPlayer, NextEnemy; // as they are read; empty: not told
    std::string WinnerId;
    std::string CampaignName, PveIcon, PveFrame; // of who plays against a node of the campaign
    int CampaignTier = 0;
    int sequence = 0;
    double combatTime = 0;  // s
    std::string rewardCode; // for who watches; empty: none
    double rewardAt = 0;    // real time
    std::shared_ptr<const proto::MsgCombatCommandSet> log;
    proto::MsgCombatCommandSet next; // of who comes next: who stands where, and not yet what happens

    std::int64_t BattleId() const { return log ? log->header->battleId.Get() : 0; }
    std::string EnemyName() const;
};
// Null: there is none, or one that can't be shown.
std::shared_ptr<const TVUIData> ReadMatch(const Answer& answered);

// Of the whole fight, whatever has been seen of it: its log's header bears what each army has done in the end.
UICombatReportStats GetMatchStats(const TVUIData& match);

} // namespace kelmor
