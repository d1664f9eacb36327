#pragma once

#include "proto/shared.pb.h"

#include <functional>
#include <string>
#include <string_view>

namespace kelmor
{

struct TeamHeroInfo;

// The only way to ask the server for a battle. A mode brings one; the screens for teams and set-up serve all of them.
//     StartBattle({.mode = BATTLE_MODE_CAMPAIGN, .team = BattleTeam_Campaign,
//                  .send = [node](std::string_view commander) { Send<MSG_COMBAT_INIT_REQ>({...}); }});
struct BattlePlan
{
    proto::BattleMode mode;
    proto::BattleTeamType team;
    int slots = 5;
    std::string ifEmpty{}; // said when nobody is chosen
    std::function<bool(const TeamHeroInfo&)> mayFight{};
    std::function<bool()> check{}; // prices and the like; says itself what is missing
    std::function<void(std::string_view commander)> send{};
};
// Checks, and sends once until the answer is there. False if nothing came of it.
bool StartBattle(const BattlePlan& plan, std::string_view commander = {});

} // namespace kelmor
