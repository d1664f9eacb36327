#include "battle/flow/Replays.h"

#include "battle/Battle.h"
#include "battle/flow/CombatMgr.h"
#include "core/WorldNotice.h"
#include "player/Player.h"

namespace kelmor
{
using namespace proto;

UIReplayPlayerInfo::UIReplayPlayerInfo(const BattleInfoPlayer& player)
    : name(player.name), icon(player.icon), iconFrame(player.frameIcon), alliance(player.alliance), userId(player.userId),
      level(player.level), power(player.power), rating(player.rating), ratingChange(player.ratingChange)
{}

UIReplayInfo::UIReplayInfo(std::string_view user, const PvpBattleHistory& battle)
    : userId(user), opponentUserId(battle.opponentId), revengeId(battle.revengeId), battleId(battle.common->battleId),
      mode(battle.common->mode), result(battle.common->result), score(battle.common->score),
      battleEndTime(battle.common->endTime), attacker(*battle.attacker), defender(*battle.defender),
      hasBeenRevenged(battle.hasBeenRevenged), hasBeenReported(battle.hasReported)
{}

CombatResult InvertResult(CombatResult result)
{
    switch (result) {
    case CombatResult_Defeat:
    case CombatResult_Retreat:
        return CombatResult_Victory;
    case CombatResult_Victory:
        return CombatResult_Defeat;
    default:
        return CombatResult_Unknown;
    }
}

void UIReplayInfo::SetDefender()
{
    if (!std::exchange(isDefender, true)) result = InvertResult(result);
}

bool UIReplayInfo::CanAvenge() const
{
    return revengeCallback && !hasBeenRevenged && !revengeId.empty() && revengeId != Me().UserId();
}

UICombatReplayInfo GetCombatReplayInfo()
{
    const auto& replay = Battle::Current().replay;
    if (!replay) return {};
    if (!replay->info) return {.attacker = replay->owner};
    const UIReplayInfo& info = *replay->info;
    return {.showRevenge = info.CanAvenge(),
            .showShare = static_cast<bool>(info.shareCallback),
            .attacker = info.attacker.name.empty() ? replay->owner : info.attacker,
            .defender = info.defender};
}

std::string GetReplayLink(std::string_view user, std::int64_t battleId, std::string_view name)
{
    return ContructData("replay", {std::string(user), std::to_string(battleId)}) + PlainField(name);
}

static bool Do(std::function<void()> UIReplayInfo::* deed)
{
    const auto replay = Battle::Current().replay; // the deed may end it
    if (!replay || !replay->info || !((*replay->info).*deed)) return false;
    ((*replay->info).*deed)();
    return true;
}

bool Replays::Revenge() { return Do(&UIReplayInfo::revengeCallback); }
bool Replays::Share() { return Do(&UIReplayInfo::shareCallback); }
bool Replays::Replay()
{
    if (Do(&UIReplayInfo::replayCallback)) return true;
    const auto replay = Battle::Current().replay;
    if (!replay) return false;
    CombatMgr::Instance().RequestCombatReplay(Battle::Current().id, replay->mode, replay->info, replay->leadsBack);
    return true;
}

} // namespace kelmor
