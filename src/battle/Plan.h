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

// The only way to ask the server for a battle. A mode brings one; the screens for teams and set-up serve all of them.
//     const BattlePlan plan{.mode = BATTLE_MODE_CAMPAIGN, .team = BattleTeam_Campaign,
//                           .send = [node](std::string_view commander) { SendCampaignCombatInitReq(node, ..., commander); }};
//     StartBattle(plan, team);
struct BattlePlan
{
    proto::BattleMode mode;
    proto::BattleTeamType team;
    std::string secondary{}; // whose team, where each dungeon or boss has one
    int slots = 5, least = 1;
    std::string ifEmpty{};                                         // what the player is told when fewer are chosen
    std::function<std::vector<proto::MemHero>()> heroes{};         // whom he chooses from; none: his own
    std::function<std::vector<proto::TowerBlueprint>()> towers{};  // the same of towers, for a defence
    std::function<bool(UnitKind, std::string_view id)> mayFight{}; // also troops, towers, spells; none: all
    std::function<Price()> cost{};                                 // shown wherever it can begin; the server takes it
    std::function<bool()> check{};                                 // what else it needs; says itself what is missing
    Deadline until{};                                              // the place closes, and the team's screen with it
    std::function<bool()> mayRepeat{};                             // from the report on; none: no
    std::function<void(std::string_view commander)> send{};

    bool Bars(UnitKind kind, std::string_view id) const { return mayFight && !mayFight(kind, id); }
    std::optional<proto::MemHero> Hero(std::string_view id) const; // of those whom he chooses from; none: he isn't there
    std::optional<proto::TowerBlueprint> Tower(std::string_view uid) const;
};

// Checks, keeps the team for the next time, and asks: once until the answer is there. False if nothing came of it.
bool StartBattle(const BattlePlan& plan, TeamBaseInfo team);
bool StartBattle(const BattlePlan& plan);                            // with the team that last fought there
std::shared_ptr<const BattlePlan> AskedPlan(proto::BattleMode mode); // of the battle that the server now tells of; null: none
bool HasLeftSinceHeAsked(proto::BattleMode mode);                    // to another place: he wants that battle no longer

} // namespace kelmor
