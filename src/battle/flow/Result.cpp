#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/army/Army.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "battle/flow/IncompleteBattle.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/Received.h"
#include "config/Configurations.h"
#include "core/Happenings.h"
#include "core/ScreenHost.h"
#include "core/WorldNotice.h"
#include "player/CampaignRecords.h"
#include "player/Player.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"

// The end of a battle: the server's answer, the changes to the player's data, and the report.
namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kTellRecords{"EnableHallOfFameBreakRecordMsg", true};

// Adds gems and experience at once. The server sends all totals later.
void GiveTo(Player& player, const MsgCombatEndRsp& result, const BattleModeRow& mode)
{
    if (const int gems = CountOf(result, GameGemCurrency)) player.SetGemCurrency(player.GemCurrency() + gems);
    if (const int exp = CountOf(result, GameExp)) player.AddExp(exp);
    std::vector<GameThingInfo> rewards; // contained heroes are added to the player's collection
    for (const auto* list : {&result.rewards, &result.rewardsFirstConquering, &result.rewardsFullStar})
        rewards.insert(rewards.end(), list->begin(), list->end());
    ReceivedThings::LogSummonItemReceived(rewards);
    if (mode.mode == BATTLE_MODE_TOURNAMENT) return; // it has its own copies of them
    HeroMgr& heroes = player.Get<HeroMgr>();
    for (const ResultHero& fought : result.resultHeroes) {
        const HeroMgr::Entry own = heroes.Find(fought.hero->id);
        if (!own || (own->info.level == fought.hero->level && own->info.exp == fought.hero->exp)) continue;
        Hero hero = *own;
        hero.info.level = fought.hero->level;
        hero.info.exp = fought.hero->exp;
        heroes.UpdateHero(std::move(hero));
    }
}

// Takes over the new rating, informs the statistics, and announces special results.
void TellTheWorld(const MsgCombatEndRsp& result)
{
    const BattleMode mode = Battle::Current().mode->mode;
    const bool isWon = result.result == CombatResult_Victory;
    if (mode == BATTLE_MODE_CAMPAIGN && isWon && result.record.Has())
        Happened({.kind = GAME_EVENT_TYPE_CAMPAIGN, .id = result.record->name, .count = result.record->score});
    const bool isPractice = result.isPvpTestAll || (result.pvpOpponent.Has() && result.pvpOpponent->userName == Me().Name());
    if (mode == BATTLE_MODE_SIEGE && result.pvpOpponent.Has() && !isPractice) {
        if (const auto& own = result.pvpSelfMini; own.Has()) Me().pvpInfo.rating = own->orgRating + own->ratingOffset;
        Happened({.kind = GAME_EVENT_TYPE_PVPMATCH, .id = "attack", .won = isWon});
    }
    if (mode == BATTLE_MODE_GUINNESS_CHALLENGE && result.breakRecord && kTellRecords)
        SendWorldNotify("guinness_challenge",
                        {Me().Name(), std::to_string(Me().Level()), result.challengeId, std::to_string(result.duration)});
}

// Empty: the mode shows the result itself.
std::string ReportOf(const MsgCombatEndRsp& result)
{
    const BattleModeRow& mode = *Battle::Current().mode;
    const std::string name(mode.reportFor ? mode.reportFor(result) : mode.report);
    return name.empty() || ScreenHost::Current().HasScreen(name) ? name : "CombatReport";
}
} // namespace

void CombatMgr::ConsolidateRewards(MsgCombatEndRsp& result)
{
    std::vector<GameThingInfo> rewards;
    for (GameThingInfo& reward : result.rewards) {
        const bool isSummed =
            reward.thing == GameGoldCurrency || reward.thing == GameFoodCurrency || reward.thing == GameAbilityCurrency;
        const auto first = isSummed ? std::ranges::find(rewards, reward.thing, &GameThingInfo::thing) : rewards.end();
        if (first == rewards.end())
            rewards.push_back(std::move(reward));
        else
            first->count += reward.count;
    }
    result.rewards = std::move(rewards);
}

void CombatMgr::HandleCombatResult(MsgCombatEndRsp* result, ErrorCode error)
{
    // The player may have gone on to another battle since.
    const Reported told = m_reported.mode ? m_reported : Reported{Battle::Current().id, Battle::Current().mode};
    if (!told.mode) { // a fight from before this start: the player's data contains what it brought
        if (const auto kept = GetIncompleteBattle()) ClearIncompleteBattle(kept->battleId);
        return;
    }
    ClearIncompleteBattle(told.id);
    const bool isAwaited = m_sm->IsState(kBattleReport) && Battle::Current().id == told.id;
    if (error != NONE || !result) {
        const Text why = error == ALLIANCE_RAIDS_NOT_STARTED ? Text("ERROR/" + EnumName(error))
                                                             : Text("ERROR/EXCEPTION_TEXT", {std::to_string(error)});
        if (isAwaited) GiveUp(why);
        return;
    }
    ConsolidateRewards(*result);
    m_levels.first = Me().Level();
    GiveTo(Me(), *result, *told.mode);
    m_levels.second = Me().Level();
    if (m_levels.second != m_levels.first) PlayerMgr::LogUserInfoUpdate(Me());
    if (result->record.Has()) Me().Get<CampaignRecords>().UpdateCampaignHistory(result->record);
    if (!isAwaited) return;
    TellTheWorld(*result);
    const Battle& battle = Battle::Current();
    if (const auto apply = BattleModeFeature::Of(battle.mode->mode).apply) apply(battle, *result);
    m_combatTracker.TracePlay(*result);
    ShowReport(*result); // a copy, because other features read the result, too
}

void CombatMgr::ShowReport(MsgCombatEndRsp result, const char* context)
{
    m_result = std::move(result);
    m_sm->Transition(kIdle);
    const std::string screen = ReportOf(m_result);
    if (screen.empty()) return Leave();
    GameUI::SwitchWhenIdle(screen, *this, context);
}

} // namespace kelmor
