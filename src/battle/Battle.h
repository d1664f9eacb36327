#pragma once

#include "proto/collection.pb.h"
#include "proto/shared.pb.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace kelmor
{

class OwnRules;
struct BattleModeRow;
struct BattlePlan;
struct CombatReplay;

// All facts of one battle. Each entry makes a fresh one; until then reports read the last.
//     if (Battle::Current().isReplay) return;
struct Battle
{
    std::int64_t id = 0;
    const BattleModeRow* mode = nullptr;
    std::string scene, opponent;                       // the field; a player's id
    std::string campaign, realm, challenge, awakening; // which one of its mode it is
    std::string shareDescId;                           // the name under which it is shared, if the server names one
    std::vector<proto::BattleHero> playerHeroes, enemyHeroes;
    std::shared_ptr<const BattlePlan> plan; // the plan with which it was requested, to repeat it; null if it wasn't requested
    std::shared_ptr<OwnRules> rules;        // null: the mode's row decides

    bool isReplay = false;                      // a log decides what happens
    std::shared_ptr<const CombatReplay> replay; // information about the replay
    bool catchingUp = false;                    // skips ahead, for example to other viewers: no sounds and effects
    bool isTest = false;                        // a practice fight against the player's own defence
    bool isTestOfAll = false;                   // a test against all defences of the alliance
    bool isDefence = false;                     // the player only places defenders
    std::string place;                          // the place that they defend
    bool isAhead = false; // the player is already on the field, and the server hasn't sent the opponent yet
    bool isDebug = false; // a developer's battle: the scene contains the armies, without the server
    bool isOver = false;  // the end is in the log, so no more energy is gained

    float timeLimit = 0;     // seconds; 0: none
    float enemyCooldown = 0; // seconds between two active abilities of the enemy

    static Battle& Current();
    static Battle& Enter(); // resets everything from the previous battle; call before creating ids
};

// The steps of a frame, in this order. Clock also adds energy, Rule checks for a winner, and News reports changes.
enum class BattleStep
{
    Clock,
    Commands,
    Payloads,
    Buffs,
    Targets,
    Minds,
    Bots,
    Armies,
    Soldiers,
    Flights,
    Rule,
    News
};
inline constexpr std::size_t kBattleSteps = 12;

// Registers the work of a module for a step: what it does in each frame, how it is reset between battles, and what it resets
// when a fight begins. A battle can have several fights, and the armies are on the field for a while before the first.
//     const BattleWork buffs{BattleStep::Buffs, &BuffManager::Update, &BuffManager::Reset};
// Only one for each step, because the order of two would be undefined.
class BattleWork
{
public:
    BattleWork(BattleStep step, void (*update)(), void (*reset)() = nullptr, void (*begin)() = nullptr);
    static void UpdateAll();
    static void ResetAll();
    static void BeginAll(); // also of a replay
};

} // namespace kelmor
