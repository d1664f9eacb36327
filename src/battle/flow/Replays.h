#pragma once

#include "proto/battle.pb.h"
#include "proto/pvp.pb.h"

#include <functional>
#include <memory>
#include <vector>

// What lists, links and the replay bar tell of a battle that can be watched again.
namespace kelmor
{

struct UIReplayPlayerInfo
{
    std::string name, icon, iconFrame, alliance, userId;
    int level = 0, power = 0, rating = 0, ratingChange = 0, resourceChange = 0;

    UIReplayPlayerInfo() = default;
    explicit UIReplayPlayerInfo(const proto::BattleInfoPlayer& player);
};

struct UIReplayInfo
{
    bool isDefender = false;                       // the player was
    std::string userId, opponentUserId, revengeId; // whose history it stands in
    std::int64_t battleId = 0;
    proto::BattleMode mode{};
    proto::CombatResult result{};
    int score = 0;
    std::int64_t battleEndTime = 0; // ms since 1970
    UIReplayPlayerInfo attacker, defender;
    bool hasBeenRevenged = false, hasBeenReported = false;
    std::vector<std::shared_ptr<const UIReplayInfo>> battleList; // where one raid had several
    std::string place;                                           // that each of these was about
    // Whoever owns the list does it; none: it isn't offered.
    std::function<void()> shareCallback, revengeCallback, replayCallback, statsCallback, subMenuCallback, cheatReportCallback;

    UIReplayInfo() = default;
    UIReplayInfo(std::string_view user, const proto::PvpBattleHistory& battle);
    void SetDefender(); // the player was: from now on the result is his
    bool IsVictory() const { return result == proto::CombatResult_Victory; }
    const UIReplayPlayerInfo& Own() const { return isDefender ? defender : attacker; }
    const UIReplayPlayerInfo& Opponent() const { return isDefender ? attacker : defender; }
};
proto::CombatResult InvertResult(proto::CombatResult result); // the other side's: a retreat is its victory

// The one that is being watched: Battle::Current().replay.
struct CombatReplay
{
    proto::ReplayMode mode{};
    UIReplayPlayerInfo owner; // who shared it
    std::string descId;       // what he called it
    std::shared_ptr<const UIReplayInfo> info;
    // For who leads others through it.
    std::string screen;           // stays; empty: the battle's own, and the way back is the player's
    bool (*mayBegin)() = nullptr; // the armies wait on the field for it
};

struct UICombatReplayInfo
{
    bool showRevenge = false, showShare = false;
    UIReplayPlayerInfo attacker, defender; // without a name: not told
};
UICombatReplayInfo GetCombatReplayInfo();

// How chat speaks of a battle. Names are other people's words: nothing in them may end the link or begin another one.
std::string GetReplayLink(std::string_view user, std::int64_t battleId, std::string_view name);

// What the player can do with it. False: there is no such way.
namespace Replays
{
bool Replay();
bool Revenge();
bool Share();
} // namespace Replays

} // namespace kelmor
