#include "battle/Modes.h"

#include <algorithm>
#include <iterator>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr BattleModeRow kModes[]{
    {.mode = BATTLE_MODE_CAMPAIGN, .timer = "PveTimerEnable", .report = "CombatReport", .isPve = true},
    {.mode = BATTLE_MODE_SIEGE, .timer = "PvpTimerEnabled"},
    {.mode = BATTLE_MODE_CRUSADER, .timer = "TocTimerEnable"},
    {.mode = BATTLE_MODE_TUTORIAL},
    {.mode = BATTLE_MODE_DUNGEON, .end = EndRule::Realm},
    {.mode = BATTLE_MODE_TOURNAMENT, .timer = "TournamentTimerEnable"},
    {.mode = BATTLE_MODE_ALLIANCE_CAMPAIGN, .end = EndRule::Boss, .timer = "BossTimerEnable", .isBoss = true},
    {.mode = BATTLE_MODE_EVENT},
    {.mode = BATTLE_MODE_ALLIANCE_WAR, .timer = "AllianceWarTimerEnable"},
    {.mode = BATTLE_MODE_DAILY_CHALLENGE, .timer = "PveTimerEnable", .isPve = true},
    {.mode = BATTLE_MODE_RANDOM_DUNGEON, .end = EndRule::Realm},
    {.mode = BATTLE_MODE_CITY_SIEGE, .timer = "SiegeTimerEnabled"},
    {.mode = BATTLE_MODE_SPECIAL_CHALLENGE, .timer = "PveTimerEnable", .isPve = true},
    {.mode = BATTLE_MODE_AWAKENING},
    {.mode = BATTLE_MODE_WORLDBOSS, .end = EndRule::Boss, .timer = "BossTimerEnable", .isBoss = true},
    {.mode = BATTLE_MODE_MINIBOSS, .timer = "PveTimerEnable", .isPve = true},
    {.mode = BATTLE_MODE_ALLIANCE_MINIBOSS, .end = EndRule::Boss, .timer = "BossTimerEnable", .isBoss = true},
    {.mode = BATTLE_MODE_TEN_HERO, .end = EndRule::Boss, .timer = "BossTimerEnable", .isBoss = true},
    {.mode = BATTLE_MODE_AUTOCHESS},
    {.mode = BATTLE_MODE_GUINNESS_CHALLENGE, .timer = "PveTimerEnable", .isPve = true},
    {.mode = BATTLE_MODE_RANDOM_CHALLENGE, .timer = "PveTimerEnable", .isPve = true},
};
} // namespace

const BattleModeRow& ModeOf(BattleMode mode)
{
    const auto row = std::ranges::find(kModes, mode, &BattleModeRow::mode);
    return row == std::end(kModes) ? kModes[0] : *row;
}

} // namespace kelmor
