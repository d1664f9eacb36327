#include "battle/report/Sharing.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/flow/Replays.h"
#include "battle/report/ReplayDialogs.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/WorldNotice.h"
#include "engine/Localisation.h"
#include "engine/Process.h"
#include "engine/Singleton.h"
#include "platform/Trace.h"
#include "player/Player.h"
#include "ui/hud/GameUICommon.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kShareSieges{"SiegeReplayShare", false}, kShareSiegeReplays{"SIEGE_REPLAY_SHARE", false};

// The place or opponent by which the chat names the battle. Mostly the same as in statistics.
std::string PlaceOf(const Battle& battle)
{
    switch (battle.mode->mode) {
    case BATTLE_MODE_WORLDBOSS:
        return battle.campaign;
    case BATTLE_MODE_SIEGE:
    case BATTLE_MODE_CAMPAIGN:
    case BATTLE_MODE_ALLIANCE_CAMPAIGN:
    case BATTLE_MODE_AWAKENING:
        return BattleModeFeature::EnemyIdOf(battle);
    default:
        if (!battle.shareDescId.empty()) return battle.shareDescId;
        return battle.mode->mode == BATTLE_MODE_SPECIAL_CHALLENGE ? battle.challenge // the tier
                                                                  : BattleModeFeature::EnemyIdOf(battle);
    }
}

// Whether the chat shows the battle's name as it was sent, because the place is another player.
bool IsNamed(BattleMode mode)
{
    return mode == BATTLE_MODE_TOURNAMENT || mode == BATTLE_MODE_CITY_SIEGE || mode == BATTLE_MODE_ALLIANCE_WAR;
}

std::string Versus(BattleMode mode, const std::string& player, const std::string& opponent)
{
    return Text(mode == BATTLE_MODE_TOURNAMENT ? "TOURNAMENT_HISTORY_VS" : "SIEGE_HISTORY_VS", {player, opponent}).Shown();
}
} // namespace

std::string InstantReplay(std::int64_t battle, BattleMode mode, const std::string& place)
{
    return ContructData("instant_replay", {std::to_string(battle), std::to_string(mode), place});
}

bool CanShare(const Battle& battle)
{
    if (!WorldChat::s_current || battle.isReplay || battle.isTestOfAll || !MayShare(battle.mode->mode)) return false;
    return battle.opponent != Me().UserId() && (IsNamed(battle.mode->mode) || !PlaceOf(battle).empty());
}

bool MayShare(BattleMode mode)
{
    switch (mode) {
    case BATTLE_MODE_CRUSADER:
    case BATTLE_MODE_AUTOCHESS:
    case BATTLE_MODE_GUINNESS_CHALLENGE:
        return false;
    case BATTLE_MODE_CITY_SIEGE:
        return kShareSieges;
    default:
        return true;
    }
}

bool MayShareReplay(BattleMode mode)
{
    if (mode == BATTLE_MODE_ALLIANCE_MINIBOSS) return false;
    return mode == BATTLE_MODE_CITY_SIEGE ? kShareSiegeReplays : MayShare(mode);
}

std::string NameOfBattle(const Battle& battle, const UICombatReportStats& stats)
{
    switch (battle.mode->mode) {
    case BATTLE_MODE_SIEGE:
        return Text("BATTLE_HISTORY_VS", {stats.playerName, stats.opponentName}).Shown();
    case BATTLE_MODE_TOURNAMENT:
        return Versus(battle.mode->mode, stats.playerName, BattleModeFeature::TitleOf(battle)); // its title is the opponent
    case BATTLE_MODE_CITY_SIEGE:
        return Versus(battle.mode->mode, stats.playerName, stats.opponentName);
    default: {
        const auto sharedAs = BattleModeFeature::Of(battle.mode->mode).sharedAs;
        return sharedAs ? sharedAs(battle) : NameInChat(battle.mode->mode, PlaceOf(battle));
    }
    }
}

std::string NameInChat(BattleMode mode, const std::string& key)
{
    Battle battle;
    battle.mode = &ModeOf(mode);
    if (battle.mode->mode != mode || key.empty()) return Localisation::Get(battle.mode->title);
    if (IsNamed(mode) || mode == BATTLE_MODE_SIEGE) return key;
    battle.campaign = battle.challenge = key;
    if (battle.mode->enemyId) battle.*battle.mode->enemyId = key;
    return BattleModeFeature::TitleOf(battle);
}

std::string LinkTo(const Battle& battle, const std::string& name)
{
    if (battle.mode->mode == BATTLE_MODE_SIEGE) return GetReplayLink(Me().UserId(), battle.id, name);
    return InstantReplay(battle.id, battle.mode->mode, IsNamed(battle.mode->mode) ? name : PlaceOf(battle));
}

std::function<void()> SharingOf(const MsgCombatReplayRsp& replay, const std::string& owner)
{
    const BattleMode mode = replay.replayData->header->mode;
    const bool isOwn = !replay.ownerId.Has() || replay.ownerId == Me().UserId();
    const bool isListed = mode == BATTLE_MODE_SIEGE; // the history shares those
    if (!isOwn || isListed || !WorldChat::s_current || !MayShareReplay(mode)) return {};
    const bool isVersus = mode == BATTLE_MODE_TOURNAMENT || mode == BATTLE_MODE_CITY_SIEGE;
    const std::string place = isVersus ? Versus(mode, owner, replay.descId) : std::string(replay.descId);
    return [link = InstantReplay(replay.battleId, mode, place), name = isVersus ? place : NameInChat(mode, place)] {
        ShareReplay(link, name);
    };
}

// A separate object, because a battle can also be shared from its replay, when the report is closed.
class ReplaySharing : public Singleton<ReplaySharing>
{
    PLAIN_COMPONENT(ReplaySharing)
    Process Share(std::string link, std::string name)
    {
        const auto channel = co_await Show(UIReplayShare{WorldChat::s_current && WorldChat::s_current->HasAlliance(), name});
        WorldChat* chat = WorldChat::s_current;
        const bool isAlliance = channel == ChatWindowType::Alliance;
        if (!channel || !chat || !chat->Share(link, isAlliance)) co_return;
        if (GameUICommon* hud = GameUICommon::Current()) hud->OpenChannel(isAlliance);
        Trace("player_chat_sent", {{"chat_channel", isAlliance ? "alliance" : "world"}});
        Toast(isAlliance ? "REPLAY/SHARED_ALLIANCE" : "REPLAY_SHARED_MSG", MessageType::Success);
    }
};

void ShareReplay(std::string link, std::string name) { ReplaySharing::Instance().Share(std::move(link), std::move(name)); }

} // namespace kelmor
