#pragma once

#include "proto/shared.pb.h"

#include <functional>
#include <string>
#include <string_view>

namespace kelmor
{

struct TeamBaseInfo;
struct TeamHeroInfo;

// The only way to ask the server for a battle. A mode brings one; the screens for teams and set-up serve all of them.
//     const BattlePlan plan{.mode = BATTLE_MODE_CAMPAIGN, .team = BattleTeam_Campaign,
//                           .send = [node](std::string_view commander) { SendCampaignCombatInitReq(node, ..., commander); }};
//     StartBattle(plan, team);
struct BattlePlan
{
    proto::BattleMode mode;
    proto::BattleTeamType team;
    std::string secondary{}; // whose team, where each dungeon or boss has one
    int slots = 5;
    std::string ifEmpty{}; // what the player is told when nobody is chosen
    std::function<bool(const TeamHeroInfo&)> mayFight{};
    std::function<bool()> check{}; // prices and the like; says itself what is missing
    std::function<void(std::string_view commander)> send{};
};

// Checks, keeps the team for the next time, and asks: once until the answer is there. False if nothing came of it.
bool StartBattle(const BattlePlan& plan, TeamBaseInfo team);
bool StartBattle(const BattlePlan& plan); // with the team that last fought there

} // namespace kelmor
