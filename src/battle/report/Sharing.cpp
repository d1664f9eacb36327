#include "battle/report/Sharing.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/flow/Replays.h"
#include "battle/report/ReplayDialogs.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/WorldNotice.h"
#include "engine/Process.h"
#include "engine/Singleton.h"
#include "player/Player.h"
#include "ui/hud/GameUICommon.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kShareSieges{"SiegeReplayShare", false};

// The place or opponent by which the chat names the battle. Mostly the same as in statistics.
std::string PlaceOf(const Battle& battle)
{
    switch (battle.mode->mode) {
    case BATTLE_MODE_WORLDBOSS:
        return battle.campaign;
    case BATTLE_MODE_SPECIAL_CHALLENGE:
        return battle.challenge; // the tier
    default:
        return BattleModeFeature::EnemyIdOf(battle);
    }
}
} // namespace

bool CanShare(const Battle& battle)
{
    if (!WorldChat::s_current || battle.isReplay || battle.isTestOfAll || !MayShare(battle.mode->mode)) return false;
    return battle.opponent != Me().UserId() && !PlaceOf(battle).empty();
}

bool MayShare(BattleMode mode)
{
    switch (mode) {
    case BATTLE_MODE_CRUSADER:
    case BATTLE_MODE_MINIBOSS:
    case BATTLE_MODE_AUTOCHESS:
    case BATTLE_MODE_GUINNESS_CHALLENGE:
        return false;
    case BATTLE_MODE_CITY_SIEGE:
        return kShareSieges;
    default:
        return true;
    }
}

bool IsInAlliance() { return WorldChat::s_current && WorldChat::s_current->HasAlliance(); }

std::string NameOfBattle(const Battle& battle, const UICombatReportStats& stats)
{
    switch (battle.mode->mode) {
    case BATTLE_MODE_SIEGE:
        return Text("BATTLE_HISTORY_VS", {stats.playerName, stats.opponentName}).Shown();
    case BATTLE_MODE_TOURNAMENT:
        return Text("TOURNAMENT_HISTORY_VS", {stats.playerName, BattleModeFeature::EnemyIdOf(battle)}).Shown();
    case BATTLE_MODE_CITY_SIEGE:
        return Text("SIEGE_HISTORY_VS", {stats.playerName, BattleModeFeature::EnemyIdOf(battle)}).Shown();
    default:
        return BattleModeFeature::TitleOf(battle);
    }
}

std::string LinkTo(const Battle& battle, const std::string& name)
{
    if (battle.mode->mode == BATTLE_MODE_SIEGE) return GetReplayLink(Me().UserId(), battle.id, name);
    return ContructData("instant_replay", {std::to_string(battle.id), std::to_string(battle.mode->mode), PlaceOf(battle)});
}

// A separate object, because a battle can also be shared from its replay, when the report is closed.
class ReplaySharing : public Singleton<ReplaySharing>
{
    PLAIN_COMPONENT(ReplaySharing)
    Process Share(std::string link, std::string name)
    {
        const auto channel = co_await Show(UIReplayShare{IsInAlliance(), name});
        WorldChat* chat = WorldChat::s_current;
        const bool isAlliance = channel == ChatWindowType::Alliance;
        if (!channel || !chat || !chat->Share(link, isAlliance)) co_return;
        if (GameUICommon* hud = GameUICommon::Current()) hud->OpenChannel(isAlliance);
        Toast("REPLAY_SHARED_MSG", MessageType::Success);
    }
};

void ShareReplay(std::string link, std::string name) { ReplaySharing::Instance().Share(std::move(link), std::move(name)); }

} // namespace kelmor
