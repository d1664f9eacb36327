#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/army/Army.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "battle/flow/IncompleteBattle.h"
#include "collection/heroes/HeroMgr.h"
#include "core/ScreenHost.h"
#include "engine/Json.h"
#include "engine/Numbers.h"
#include "platform/Trace.h"
#include "player/CampaignRecords.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"

// What a battle brought: the server's answer, the player's new numbers, the report.
namespace kelmor
{
using namespace proto;

namespace
{
int CountOf(const MsgCombatEndRsp& result, GameThing thing)
{
    int count = 0;
    for (const GameThingInfo& reward : result.rewards)
        if (reward.thing == thing) count += reward.count;
    return count;
}

// The server tells the totals as well. Until they come, these hold.
void GiveTo(Player& player, const MsgCombatEndRsp& result)
{
    if (const int gems = CountOf(result, GameGemCurrency)) player.SetGemCurrency(player.GemCurrency() + gems);
    if (const int exp = CountOf(result, GameExp)) player.AddExp(exp);
    if (Battle::Current().mode->mode == BATTLE_MODE_TOURNAMENT) return; // it has its own copies of them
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

// How it ended, for analytics.
void TracePlay(const MsgCombatEndRsp& result, const CombatTracker& tracker)
{
    const Battle& battle = Battle::Current();
    const bool isPvp = battle.mode->mode == BATTLE_MODE_SIEGE;
    const auto text = [](double value) { return std::to_string(Truncate(value)); };
    double physical = 0, magical = 0, takenPhysical = 0, takenMagical = 0;
    Json own = Json::List(), enemies = Json::List(), things = Json::List();
    for (const Army* army : CombatObjMgr::GetAllArmies()) {
        const ArmyStatsCombat& done = army->ICO_CombatStats;
        const bool isFriend = army->ICO_Team == TEAM_FRIEND;
        (isFriend ? physical : takenPhysical) += done.DamageTotalGivenPhysical();
        (isFriend ? magical : takenMagical) += done.DamageTotalGivenMagical();
        if (isFriend || isPvp)
            (isFriend ? own : enemies)
                .Add(Json::Object({{"loadout_type", "Hero"},
                                   {"loadout_subtype", army->ICO_HeroId()},
                                   {"loadout_value", std::to_string(PowerOf(*army))}}));
    }
    for (const GameThingInfo& reward : result.rewards)
        if (reward.thing >= GameExp)
            things.Add(Json::Object({{"resource_type", EnumName(reward.thing)},
                                     {"resource_subtype", reward.thing == GameExp ? "GameExp" : reward.key.Get()},
                                     {"resource_quantity", std::to_string(reward.count)},
                                     {"source_type", "play_ends"}}));
    Trace("play_ends", {{"mode", EnumName(battle.mode->mode)},
                        {"defender_id", battle.opponent},
                        {"damage_physical", text(physical)},
                        {"damage_magical", text(magical)},
                        {"damage_taken_physical", text(takenPhysical)},
                        {"damage_taken_magical", text(takenMagical)},
                        {"battle_autocombat", tracker.AutoBattleModeUsed ? "True" : "False"},
                        {"map_name", battle.campaign},
                        {"is_pvp", isPvp ? "True" : "False"},
                        {"end_type", EnumName(result.result)},
                        {"hard_currency_change", std::to_string(CountOf(result, GameGemCurrency))},
                        {"soft_currency_2_change", std::to_string(CountOf(result, GameAbilityCurrency))},
                        {"soft_currency_change", std::to_string(CountOf(result, GameGoldCurrency))},
                        {"resources_change", things.Write()},
                        {"player_loadout", own.Write()},
                        {"defender_loadout", enemies.Write()}});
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
    ClearIncompleteBattle();
    const bool isAwaited = m_sm->IsState(kBattleReport); // else the player has gone on
    if (error != NONE || !result) {
        const Text why = error == ALLIANCE_RAIDS_NOT_STARTED ? Text("ERROR/" + EnumName(error))
                                                             : Text("ERROR/EXCEPTION_TEXT", {std::to_string(error)});
        if (isAwaited) GiveUp(why);
        return;
    }
    ConsolidateRewards(*result);
    Player* player = PlayerMgr::GetLocalPlayer();
    m_levels.first = PlayerMgr::LocalPlayerLevel();
    if (player) GiveTo(*player, *result);
    m_levels.second = PlayerMgr::LocalPlayerLevel();
    if (player && result->record.Has()) player->Get<CampaignRecords>().UpdateCampaignHistory(result->record);
    if (!isAwaited) return;
    const Battle& battle = Battle::Current();
    if (const auto apply = BattleModeFeature::Of(battle.mode->mode).apply) apply(battle, *result);
    TracePlay(*result, m_combatTracker);
    ShowReport(std::move(*result));
}

void CombatMgr::ShowReport(MsgCombatEndRsp result)
{
    m_result = std::move(result);
    m_sm->Transition(kIdle);
    const std::string screen = ReportOf(m_result);
    if (screen.empty()) return Leave();
    GameUI::SwitchWhenIdle(screen, *this, "screen_combat_replayend");
}

} // namespace kelmor
