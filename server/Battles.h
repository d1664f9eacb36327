#pragma once

#include "battle/EnemyStrength.h"
#include "proto/battle.pb.h"
#include "proto/battle_log.pb.h"
#include "proto/collection.pb.h"
#include "proto/player.pb.h"
#include "server/Player.h"

#include <optional>

// A battle from the request to the reward. features/Battle.cpp handles the common steps; the file of each mode defines its
// enemies and the consequences of the result:
//     const BattleKind campaign{{.mode = BATTLE_MODE_CAMPAIGN, .team = BattleTeam_Campaign, .begin = &Begin, .end = &End}};
namespace kelmor::practice
{

struct BattleRules
{
    BattleMode mode = BATTLE_MODE_UNKNOWN;
    BattleTeamType team = BattleTeam_None; // the saved team that fights...
    // ...or other heroes; TeamOf finds a team that is stored for a single boss, dungeon or place.
    std::vector<MemHero> (*heroes)(const Player&, const MsgCombatInitReq&) = nullptr;
    // Why there is nothing left to fight for, for example because others have defeated the boss; NONE: there is. Asked before
    // `begin`, and again before the player pays. Null: a fight that begins late still counts.
    ErrorCode (*gone)(Player&, const MsgCombatInitReq&) = nullptr;
    // Fills in the battle's scene, enemies and the mode's other data. Returns NONE, or the reason why there is no battle.
    ErrorCode (*begin)(Player&, const MsgCombatInitReq&, MsgCombatInitRsp& battle) = nullptr;
    // The price of the fight: paid at the beginning, and returned after a defeat unless `keepsCost` is set. Null: free.
    std::vector<GameThingInfo> (*cost)(const Player&, const MsgCombatInitRsp& battle) = nullptr;
    // Fills in the mode's part of the answer and the rewards, which are granted afterwards. The result has been checked. The
    // day, a price or an event may have changed since the fight began: use BeganAt for the decisive time. A fight that the
    // player left, by closing the game or by starting another one, counts as lost; its report is empty. If the fight can't
    // count any more, the rewards are PaidFor(player), whatever the result.
    void (*end)(Player&, const MsgCombatInitRsp& battle, const MsgCombatEndReq&, MsgCombatEndRsp&) = nullptr;
    bool keepsCost = false;
    // The fight may end before its time limit, with its round. The side with more heroes standing wins, as at the limit.
    bool canEndEarly = false;
    // Rewards that are lost if the player has no room left (DropIfFull).
    GameThing limited = GameNone;
};

// The beginning of the player's latest paid fight, in seconds since 1970.
//     const auto event = Running("SpecialChallenge", BeganAt(player));
int BeganAt(const Player& player);
// The price of the current fight. Empty once its end has been handled.
const std::vector<GameThingInfo>& PaidFor(const Player& player);
bool IsFighting(const Player& player, std::int64_t battleId); // started and not finished

struct BattleKind
{
    explicit BattleKind(BattleRules rules);
    static BattleRules Exchange(BattleRules rules); // for tests; returns the previous rules
};

// Additional rewards of victories in all modes, such as from a blessing or a festival.
//     const BesidesLoot festival{[](Player& player, const MsgCombatInitRsp& battle, std::vector<GameThingInfo>& rewards) { ...
//     }};
struct BesidesLoot
{
    explicit BesidesLoot(void (*add)(Player&, const MsgCombatInitRsp&, std::vector<GameThingInfo>& rewards));
};
// Adds them to the rewards of a victory. Only needed for rewards that aren't part of MsgCombatEndRsp, such as a chest that is
// opened later.
void AddBesides(Player& player, const MsgCombatInitRsp& battle, std::vector<GameThingInfo>& rewards);

// The heroes of the saved team that the player still has and that are ready. `key`: the boss, dungeon or place, if there are
// several teams of this type.
std::vector<MemHero> TeamOf(const Player& player, BattleTeamType type, std::string_view key = {},
                            std::size_t most = MAX_BATTLETEAM_MEMBER);

const TroopInfo* FindTroop(const Player& player, std::string_view id); // null: the player doesn't have this troop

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
                                  const ShootingTower& tower); // none: unknown tower

std::int64_t NextBattle(Player& player); // returns the new battle's id
int KeepLog(const Player& player, std::int64_t battleId, int index, MsgCombatCommandSet&& part);
std::optional<MsgCombatReplayRsp> ReadLog(const Player& player, std::int64_t battleId); // only the player's last 300 are kept
void DropLog(const Player& player, std::int64_t battleId);

// Wounds that remain after the fight. A fight begins with the existing wounds, and only its own damage is added, so that two
// players can attack at the same time. Fighters without an entry in `wounds` aren't counted.
//     battle.state = boss.wounds;                                   in begin
//     const int damage = AddWounds(boss.wounds, battle, report);    in end
int AddWounds(std::vector<CombatHeroState>& wounds, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report);
// The same for simulated players: distributes the damage among the surviving enemies. Returns the damage actually done.
int AddWounds(std::vector<CombatHeroState>& wounds, int damage);

// Removes mana or runes from the rewards if the player has no room left for any. The client warns of this loss before the fight
// begins. A reward that begins below the limit may exceed it, like gifts and purchases.
void DropIfFull(const Player& player, GameThing kind, std::initializer_list<std::vector<GameThingInfo>*> rewards);

// Gives the player one of the offered items of the last fight. False: it wasn't offered, or one was already taken.
bool TakeOne(Player& player, std::vector<GameThingInfo>& drops, const GameThingInfo& wish);

// The enemies of an encounter in the sheet "Encounters".
std::vector<BattleHero> EnemiesOf(std::string_view encounter, CampaignDifficulty difficulty);
// The same, with other values for the first enemies. With `allowUnknown`, an unknown difficulty stands for all of them.
std::vector<BattleHero> EnemiesOf(std::string_view encounter, CampaignDifficulty difficulty,
                                  const std::vector<DailyChallengeHeroDifference>& as, const EnemyStrength& strength = {},
                                  bool allowUnknown = false);
int PowerOf(const std::vector<BattleHero>& army);
int PowerOf(const std::vector<MemHero>& heroes);

} // namespace kelmor::practice
