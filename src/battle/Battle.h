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
    std::vector<proto::BattleHero> playerHeroes, enemyHeroes;
    std::shared_ptr<const BattlePlan> plan; // how it was asked for, and can be again; null: nobody asked
    std::shared_ptr<OwnRules> rules;        // null: the mode's row decides

    bool isReplay = false;                      // a log decides what happens
    std::shared_ptr<const CombatReplay> replay; // whose, and what can be done with it
    bool catchingUp = false;                    // with a fight that others have seen already: listeners keep quiet
    bool isTest = false;                        // against oneself, or
    bool isTestOfAll = false;                   // against all defences of one's alliance
    bool isDefence = false;                     // nobody fights: the player places those who defend him,
    std::string place;                          // there
    bool isAhead = false;                       // the player is on the field, the server will say against whom
    bool isDebug = false;                       // the scene brings the armies, the server knows nothing of it
    bool isOver = false;                        // the end stands in the log: nobody earns energy any more

    float timeLimit = 0;     // seconds; 0: none
    float enemyCooldown = 0; // seconds between two active abilities of the enemy

    static Battle& Current();
    static Battle& Enter(); // everybody forgets the last one; before the first id is drawn
};

// One frame of the rules, in this order. Energy fills with the clock, Rule asks who has won, News tells what has changed.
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

// What a room does in each frame, how it forgets between two battles, and what it sets back when a fight begins: several may
// follow each other in one battle, and before the first everybody has stood on the field for a while.
//     const BattleWork buffs{BattleStep::Buffs, &BuffManager::Update, &BuffManager::Reset};
// One work for each step: a second would leave their order to the linker.
class BattleWork
{
public:
    BattleWork(BattleStep step, void (*update)(), void (*reset)() = nullptr, void (*begin)() = nullptr);
    static void UpdateAll();
    static void ResetAll();
    static void BeginAll(); // also of a replay
};

} // namespace kelmor
