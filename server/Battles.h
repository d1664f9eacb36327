#pragma once

#include "battle/EnemyStrength.h"
#include "proto/battle.pb.h"
#include "proto/battle_log.pb.h"
#include "proto/collection.pb.h"
#include "proto/player.pb.h"
#include "server/Player.h"

#include <optional>

// A battle from the request to the reward. features/Battle.cpp handles the requests. Each mode defines its enemies and what the
// result means, in a file of its own:
//     const BattleKind campaign{{.mode = BATTLE_MODE_CAMPAIGN, .team = BattleTeam_Campaign, .begin = &Begin, .end = &End}};
namespace kelmor::practice
{

struct BattleRules
{
    BattleMode mode = BATTLE_MODE_UNKNOWN;
    BattleTeamType team = BattleTeam_None; // the saved team that fights...
    // ...or other heroes; TeamOf finds a team that is kept for one boss, dungeon or place alone.
    std::vector<MemHero> (*heroes)(const Player&, const MsgCombatInitReq&) = nullptr;
    // Fills the battle's scene, its enemies and what else the mode tells. NONE, or why there is no battle.
    ErrorCode (*begin)(Player&, const MsgCombatInitReq&, MsgCombatInitRsp& battle) = nullptr;
    // What the fight costs: taken when it starts, and given back after a defeat unless that costs as much. Null: nothing.
    std::vector<GameThingInfo> (*cost)(const Player&, const MsgCombatInitRsp& battle) = nullptr;
    // Fills the answer's part of this mode, and its rewards: they are given behind it. The result is the checked one. A day, a
    // price or an event may have ended since the fight began: BeganAt tells by which it counts. A player who leaves a fight, by
    // closing the game or by beginning another one, has lost it. Then the report is empty.
    void (*end)(Player&, const MsgCombatInitRsp& battle, const MsgCombatEndReq&, MsgCombatEndRsp&) = nullptr;
    bool keepsCost = false;
};

// When the player's latest paid fight began, in seconds since 1970.
//     const auto event = Running("SpecialChallenge", BeganAt(player));
int BeganAt(const Player& player);
bool IsFighting(const Player& player, std::int64_t battleId); // begun, and not over

struct BattleKind
{
    explicit BattleKind(BattleRules rules);
    static BattleRules Exchange(BattleRules rules); // for a test; answers those that there were
};

// What victories bring for a while besides what their mode gives: a blessing, a festival's money.
//     const BesidesLoot festival{[](Player& player, const MsgCombatInitRsp& battle, std::vector<GameThingInfo>& rewards) { ...
//     }};
struct BesidesLoot
{
    explicit BesidesLoot(void (*add)(Player&, const MsgCombatInitRsp&, std::vector<GameThingInfo>& rewards));
};

// The heroes of the saved team that the player owns and that are ready. `key` tells several teams of a type apart.
std::vector<MemHero> TeamOf(const Player& player, BattleTeamType type, std::string_view key = {},
                            std::size_t most = MAX_BATTLETEAM_MEMBER);

const TroopInfo* FindTroop(const Player& player, std::string_view id); // null if the player doesn't own it

// The rows and columns on which each side of a field stands.
constexpr int kFieldRows = 5, kFieldColumns = 3;
inline bool IsOnField(int row, int column) { return row >= 0 && row < kFieldRows && column >= 0 && column < kFieldColumns; }
// Whether a defence can stand like this: at most `most` heroes, each once, and each of them and the tower in its own cell.
bool FitsField(const DefenderInfo& defenders, std::size_t most);
// The same, with heroes that the player has.
bool MayDefend(const Player& player, const DefenderInfo& defenders, std::size_t most);
// The defenders in their cells, with soldiers and tower. Heroes that the player no longer has are left out.
std::vector<BattleHero> DefendersOf(const Player& player, const DefenderInfo& defenders);
std::optional<BattleHero> TowerOf(const std::vector<TowerBlueprint>& all,
                                  const ShootingTower& tower); // none: it isn't among them

std::int64_t NextBattle(Player& player); // its number
int KeepLog(const Player& player, std::int64_t battleId, int index, MsgCombatCommandSet&& part);
std::optional<MsgCombatReplayRsp> ReadLog(const Player& player, std::int64_t battleId); // only the player's last 300 are kept
void DropLog(const Player& player, std::int64_t battleId);

// Wounds that last. A fight begins with the wounds so far, and adds only its own, so two fights at the same time both count.
//     battle.state = boss.wounds;                                   in begin
//     const int damage = AddWounds(boss.wounds, battle, report);    in end
int AddWounds(std::vector<CombatHeroState>& wounds, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report);
// The same for a fight that wasn't simulated: hurts the enemies that still stand. Returns the damage.
int AddWounds(std::vector<CombatHeroState>& wounds, int damage);

// Gives the player one of the things that the last fight offered. False if it isn't on offer, or one was taken already.
bool TakeOne(Player& player, std::vector<GameThingInfo>& drops, const GameThingInfo& wish);

// Those of the sheet "Encounters".
std::vector<BattleHero> EnemiesOf(std::string_view encounter, CampaignDifficulty difficulty);
// The first ones as strong as is said of them here.
std::vector<BattleHero> EnemiesOf(std::string_view encounter, CampaignDifficulty difficulty,
                                  const std::vector<DailyChallengeHeroDifference>& as, const EnemyStrength& strength = {});
int PowerOf(const std::vector<BattleHero>& army);

} // namespace kelmor::practice
