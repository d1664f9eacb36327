#pragma once

#include "battle/flow/Replays.h"
#include "battle/report/CombatReport.h"
#include "config/SheetTable.h"
#include "net/Send.h"
#include "proto/battle_log.pb.h"

#include <memory>

// The match of a channel, from the server's data.
namespace kelmor
{

struct TVChannelRes
{
    int Id = -1;
    std::string NameLocKey;
    std::string ChatChannel; // the part of the chat room's name that is its own
};
const TVChannelRes& GetTVChannel(int id); // for an unknown one: without name and chat

// A match and the announcement of the next one. The log is decoded once and shared by all users.
struct TVUIData
{
    UIReplayPlayerInfo PlayerInfo, EnemyInfo;
    std::string NextPlayer, NextEnemy; // texts for the display; empty: unknown
    std::string WinnerId;
    std::string CampaignName, PveIcon, PveFrame; // for a fight against a node of the campaign
    int CampaignTier = 0;
    int sequence = 0;
    double combatTime = 0;  // s
    std::string rewardCode; // the viewers' reward; empty: none
    double rewardAt = 0;    // real time
    std::shared_ptr<const proto::MsgCombatCommandSet> log;
    proto::MsgCombatCommandSet next; // the next match: only the header with the armies, without commands

    std::int64_t BattleId() const { return log ? log->header->battleId.Get() : 0; }
    std::string EnemyName() const;
};
// Null: there is none, or one that can't be shown.
std::shared_ptr<const TVUIData> ReadMatch(const Answer& answered);

// The statistics of the whole fight, regardless of how much has been shown. They are in the log's header.
UICombatReportStats GetMatchStats(const TVUIData& match);

} // namespace kelmor
