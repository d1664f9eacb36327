#pragma once

#include "proto/battle.pb.h"
#include "server/Player.h"

// A battle from the question to the reward. features/Battle.cpp leads it through; who the enemies are and what the end means is
// said by its mode, in a file of its own:
//     const BattleKind campaign{{.mode = BATTLE_MODE_CAMPAIGN, .team = BattleTeam_Campaign, .begin = &Begin, .end = &End}};
namespace kelmor::practice
{

struct BattleRules
{
    BattleMode mode = BATTLE_MODE_UNKNOWN;
    BattleTeamType team = BattleTeam_None; // the saved team that fights
    // Fills the battle's scene, its enemies and what else the mode tells. NONE, or why there is no battle.
    ErrorCode (*begin)(Player&, const MsgCombatInitReq&, MsgCombatInitRsp& battle) = nullptr;
    // What the fight costs: taken when it starts, and given back unless it is won. Null: nothing.
    std::vector<GameThingInfo> (*cost)(const Player&, const MsgCombatInitRsp& battle) = nullptr;
    // Fills the answer's part of this mode, and its rewards: they are given behind it. The result is the checked one.
    void (*end)(Player&, const MsgCombatInitRsp& battle, const MsgCombatEndReq&, MsgCombatEndRsp&) = nullptr;
};

struct BattleKind
{
    explicit BattleKind(BattleRules rules);
};

// Those of the sheet "Encounters".
std::vector<BattleHero> EnemiesOf(std::string_view encounter, CampaignDifficulty difficulty);

} // namespace kelmor::practice
