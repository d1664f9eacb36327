#pragma once

#include "proto/battle_log.pb.h"
#include "proto/pvp.pb.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace kelmor
{

// The result of a fight.
struct Fight
{
    proto::Team winner = proto::TEAM_UNKNOWN; // unknown: no winner before the time was up
    float seconds = 0;                        // until the last blow
    std::map<int, int> left;                  // hit points by army
    proto::MsgCombatCommandSet log;
    int score = 0;      // score by a dungeon's rules
    float progress = 0; // progress by a dungeon's rules
};

// A flat field and the real rules, without server or scene: tests, benches and balancing fight here.
//     Arena arena{.friends = {"HC001", "HC003"}, .enemies = {"HC002"}, .seed = 7};
//     const Fight fight = arena.Run();
//     Replay(fight.log, 1.0 / 10).left == fight.left;      and Fold(log), without any frames
struct Arena
{
    std::vector<std::string> friends, enemies; // by line-up: five rows, then the next column behind; "" is a gap
    std::uint64_t seed = 1;
    int level = 10, enemyLevel = 0; // 0: the same
    float timeLimit = 120;
    double frame = 1.0 / 30;
    std::vector<proto::BattleHero> players{}, opponents{};    // instead of generated armies: these heroes with their cells
    std::optional<std::string> commander{}, enemyCommander{}; // the leader of the side; none: all heroes that are able to lead
    std::vector<proto::SiegeBuilding> helpers{};              // of the enemies: buildings of their city
    std::string realm{};                                      // a dungeon's: it has its own enemies and rules

    Fight Run() const;
};

Fight Replay(const proto::MsgCombatCommandSet& log, double frame);
Fight Fold(const proto::MsgCombatCommandSet& log);

} // namespace kelmor
