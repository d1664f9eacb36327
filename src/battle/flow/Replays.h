#pragma once

#include "battle/Ways.h"
#include "engine/Event.h"
#include "proto/battle.pb.h"
#include "proto/pvp.pb.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

// Information about a replay, for lists, links and the replay bar.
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
    std::string userId, opponentUserId, revengeId; // the player in whose history it is listed
    std::int64_t battleId = 0;
    proto::BattleMode mode{};
    proto::CombatResult result{};
    int score = 0;
    std::int64_t battleEndTime = 0; // ms since 1970
    UIReplayPlayerInfo attacker, defender;
    bool hasBeenRevenged = false, hasBeenReported = false;
    std::vector<std::shared_ptr<const UIReplayInfo>> battleList; // the single battles of a raid
    std::string place;                                           // name of the attacked building
    std::optional<BattleWay> way; // where the player goes afterwards; empty: where such a battle leads
    // Set by the owner of the list; without a function the action isn't offered.
    std::function<void()> shareCallback, revengeCallback, replayCallback, statsCallback, subMenuCallback, cheatReportCallback;

    UIReplayInfo() = default;
    UIReplayInfo(std::string_view user, const proto::PvpBattleHistory& battle);
    void SetDefender();     // the player defended: also turns the result to the defender's view
    bool CanAvenge() const; // the server takes revenge only once, and never on the player
    bool IsVictory() const { return result == proto::CombatResult_Victory; }
    const UIReplayPlayerInfo& Own() const { return isDefender ? defender : attacker; }
    const UIReplayPlayerInfo& Opponent() const { return isDefender ? attacker : defender; }
};
proto::CombatResult InvertResult(proto::CombatResult result); // the result for the other side; a retreat becomes a victory

// The one that is being watched: Battle::Current().replay.
struct CombatReplay
{
    proto::ReplayMode mode{};
    UIReplayPlayerInfo owner; // the player that shared the replay
    std::string descId;       // the name given by its owner
    std::shared_ptr<const UIReplayInfo> info;
    bool leadsBack = false; // to the screen from which it was opened; otherwise `info->way` decides
    // For guided replays, as in the tutorial.
    std::string screen;           // the screen during the replay; empty: the battle's own, and the player can leave
    bool (*mayBegin)() = nullptr; // the fight starts when it returns true

    // How the player shares a replay that no list describes; empty: not possible. Set by the reports.
    inline static std::function<void()> (*s_sharing)(const proto::MsgCombatReplayRsp&, const std::string& owner) = nullptr;
};

// True when a replay shows who stands where, before the fight begins; false at the end of that.
inline kelmor::Event<bool> OnReplayOpening;

struct UICombatReplayInfo
{
    bool showRevenge = false, showShare = false;
    UIReplayPlayerInfo attacker, defender; // not shown without a name
};
UICombatReplayInfo GetCombatReplayInfo();

// The chat link to a battle. Names come from other players: characters that could end the link or begin another one are
// removed.
std::string GetReplayLink(std::string_view user, std::int64_t battleId, std::string_view name);

// Actions of the player. False: the action isn't available.
namespace Replays
{
bool Replay();
bool Revenge();
bool Share();
} // namespace Replays

} // namespace kelmor
