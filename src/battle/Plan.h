#pragma once

#include "collection/units/UnitRecords.h"
#include "config/Deadline.h"
#include "player/Price.h"
#include "proto/collection.pb.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace kelmor
{

struct TeamBaseInfo;

// The only way to request a battle from the server. Each mode provides a plan; the screens for set-up and team are shared.
//     const BattlePlan plan{.mode = BATTLE_MODE_CAMPAIGN, .team = BattleTeam_Campaign,
//                           .send = [node](std::string_view commander) { SendCampaignCombatInitReq(node, ..., commander); }};
//     StartBattle(plan, team);
struct BattlePlan
{
    proto::BattleMode mode;
    proto::BattleTeamType team;
    std::string secondary{}; // id of the dungeon or boss, if each has its own team
    int slots = 5, least = 1;
    std::string ifEmpty{};                                         // message if fewer heroes are selected
    std::string back{};                                            // name of the way back from the team, in the analytics
    std::function<std::vector<proto::MemHero>()> heroes{};         // available heroes; empty: the player's own
    std::function<std::vector<proto::TowerBlueprint>()> towers{};  // the same of towers, for a defence
    std::function<bool(UnitKind, std::string_view id)> mayFight{}; // also troops, towers, spells; none: all
    std::function<Price()> cost{};   // shown on the buttons that start the battle; paid on the server
    std::function<Price()> ticket{}; // taken as well, and shown beside the cost; `check` tells a player who has none
    std::function<bool()> check{};   // further conditions; if one isn't met, tells the player
    Text advice{};                   // what the player should know while choosing a team; empty: how to choose
    Deadline until{};                // when the place closes; the team's screen closes, too
    Text closed = "TIME_IS_UP";      // tells the player why it has closed
    // Why the battle would no longer count, for example because others have defeated the boss; empty: it counts. Asked
    // repeatedly until the battle begins, so it mustn't show anything. Null: once the armies are on the field, the battle
    // counts even if it begins late.
    std::function<Text()> gone{};
    // Warns before another battle from the report, for example if there is no room for what it brings. False: the player is
    // being asked, and `goOn` continues.
    std::function<bool(Callback<> goOn)> warn{};
    std::function<bool()> mayRepeat{}; // whether the report offers to repeat the battle; null: no
    std::function<void(std::string_view commander)> send{};

    bool Bars(UnitKind kind, std::string_view id) const { return mayFight && !mayFight(kind, id); }
    // Why the player can't request the battle any more; empty: the player can.
    Text WhyGone() const { return until.HasPassed() ? closed : gone ? gone() : Text(); }
    // One of the available heroes; empty if there is no such hero.
    std::optional<proto::MemHero> Hero(std::string_view id) const;
    std::optional<proto::TowerBlueprint> Tower(std::string_view uid) const;
};

// Checks the plan, saves the team and requests the battle. Only one request at a time. False if the battle can't be requested.
bool StartBattle(const BattlePlan& plan, TeamBaseInfo team);
bool StartBattle(const BattlePlan& plan); // with the last team used there
// The plan of the battle that the server has just sent; null if there is none.
std::shared_ptr<const BattlePlan> AskedPlan(proto::BattleMode mode);
bool HasLeftSinceHeAsked(proto::BattleMode mode); // whether the player has left for another place since the request

} // namespace kelmor
