#pragma once

#include "config/Deadline.h"
#include "net/Send.h"
#include "proto/pvp.pb.h"

#include <vector>

// The rankings. Each answer replaces its lists. They contain no names, because players can change them; use the name cache
// (PlayerMgr::GetNameById).
//     co_await PowerRankMgr::SendPowerRankingReq(PRT_POWER);
//     rows.Show(PowerRankMgr::GetRankList(RankList::Power));
namespace kelmor
{

enum class RankList
{
    Power,
    Goblins, // the dungeons have one each
    Defendlord,
    Teleport,
    Armored,
    Toc,
    Sc,
    AllianceWar,
    Count
};

enum class AllianceWarSort
{
    TotalScore,
    DefenseScore,
    Times
};

struct UIPowerListItemBaseInfo
{
    std::string playerId;
    int index = 0;      // the displayed rank
    int power = 0;      // of the best team
    int tier = 0;       // reached in a dungeon, with the crusaders or in the special challenge
    int battleTime = 0; // seconds
    int tierTimes = 0;
    std::int64_t battleId = 0; // to be watched; 0: none
    int warTotalScore = 0, warDefenseScore = 0, warTokenCount = 0;
    int warTimes = 0, warCount = 0; // warCount: the number of wars in this month
    std::vector<proto::AllianceWarRecord> records = {};
    const std::string& Key() const { return playerId; }
};

struct PowerRankMgr
{
    using List = std::vector<UIPowerListItemBaseInfo>;

    static Outcome<Answer> SendPowerRankingReq(proto::PlayerRankType type);
    static const List& GetRankList(RankList list);
    static List GetAllianceWarRankList(AllianceWarSort sort); // the highest first, with their ranks in this order
    static const std::vector<proto::PlayerPowerRankRewardData>& Rewards();
    static const Deadline& End(); // of the list of the strongest
    static void SetEnd(std::int64_t secondsLeft);
    inline static Event<> HandleRankUpdate;

    static void HandleLeaderBorardRsp(const proto::MsgPlayerRankRsp& answer);
};

} // namespace kelmor
