#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/Plan.h"
#include "battle/army/Army.h"
#include "battle/flow/CombatTracker.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemDef.h"
#include "collection/runes/RuneMgr.h"
#include "collection/towers/TowerMgr.h"
#include "engine/Json.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "net/CombatMessage.h"
#include "platform/Trace.h"
#include "player/Player.h"
#include "player/Price.h"

// How a battle begins and ends, for analytics: one event with everything in it.
namespace kelmor
{
using namespace proto;

namespace
{
Json LoadoutOf(const MemHero& hero)
{
    const HeroDef* who = HeroMgr::GetDef(hero.id);
    return Json::Object({{"loadout_type", who && who->IsTower() ? "Tower" : "Hero"},
                         {"loadout_subtype", std::string(hero.id)},
                         {"loadout_value", std::to_string(hero.power)}});
}

// Empty for a reward that isn't told.
std::string SubtypeOf(const GameThingInfo& reward)
{
    switch (reward.thing) {
    case GameExp:
        return "GameExp";
    case GameItem:
        return std::string(ItemMgr::GetInfo(reward.key) ? reward.key.Get() : "");
    case GameRune:
        return RuneMgr::GetSetDef(reward.rune->setSerial).name;
    case GameHero: {
        const HeroDef* def = HeroMgr::GetDef(reward.key);
        return def ? def->DisplayName : std::string();
    }
    case GameTower:
        return TowerMgr::GetDef(reward.key) ? Tower::GetUid(reward.key, "") : std::string();
    case GameTroop:
        return reward.key;
    default:
        return {};
    }
}

std::string ThingsOf(const MsgCombatEndRsp& result)
{
    Json things = Json::List();
    for (const GameThingInfo& reward : result.rewards) {
        const std::string subtype = SubtypeOf(reward);
        if (!subtype.empty())
            things.Add(Json::Object({{"resource_type", EnumName(reward.thing)},
                                     {"resource_subtype", subtype},
                                     {"resource_quantity", std::to_string(reward.count)},
                                     {"source_type", "play_ends"}}));
    }
    return things.Write();
}

// The difficulty of a campaign node, which its name contains.
int MasteryOf(const std::string& campaign)
{
    const std::string name = ToLower(campaign);
    int mastery = 0;
    for (const std::string_view difficulty : {"normal", "elite", "hell"}) {
        ++mastery;
        if (name.find(difficulty) != name.npos) return mastery;
    }
    return 0;
}
int MissionOf(const Battle& battle)
{
    const auto mission = BattleModeFeature::Of(battle.mode->mode).missionNumber;
    return mission ? mission(battle) + MasteryOf(battle.campaign) * 100 : 0;
}
std::string Flag(bool is) { return is ? "True" : "False"; }
} // namespace

void CombatTracker::TraceStart()
{
    const Battle& battle = Battle::Current();
    if (battle.mode->mode == BATTLE_MODE_CAMPAIGN && battle.campaign.empty()) return;
    const bool isPvp = battle.mode->mode == BATTLE_MODE_SIEGE;
    const bool hasCost = battle.plan && battle.plan->cost;
    const std::string amount = std::to_string(hasCost ? battle.plan->cost().amount : 0), none = "-1";
    Trace("play_starts", {{"play_id", Me().UserId()},
                          {"is_pvp", Flag(isPvp)},
                          {"mode", EnumName(battle.mode->mode)},
                          {"defender_id", battle.opponent},
                          {"pvp_energy_used", isPvp ? amount : none},
                          {"pve_energy_used", isPvp ? none : amount},
                          {"map_name", ToLower(battle.campaign)},
                          {"mission_number", std::to_string(MissionOf(battle))},
                          {"mastery_number", std::to_string(MasteryOf(battle.campaign))},
                          {"is_revenge", Flag(CombatMessage::IsRevenge())}});
}

int CountOf(const MsgCombatEndRsp& result, GameThing thing)
{
    int count = 0;
    for (const GameThingInfo& reward : result.rewards)
        if (reward.thing == thing) count += reward.count;
    return count;
}

void CombatTracker::TracePlay(const MsgCombatEndRsp& result) const
{
    const Battle& battle = Battle::Current();
    const bool isPvp = battle.mode->mode == BATTLE_MODE_SIEGE;
    double physical = 0, magical = 0, takenPhysical = 0, takenMagical = 0;
    for (const Army* army : CombatObjMgr::GetAllArmies()) {
        const ArmyStatsCombat& done = army->ICO_CombatStats;
        const bool isFriend = army->ICO_Team == TEAM_FRIEND;
        (isFriend ? physical : takenPhysical) += done.DamageTotalGivenPhysical();
        (isFriend ? magical : takenMagical) += done.DamageTotalGivenMagical();
    }
    Json own = Json::List(), enemies = Json::List();
    for (const ResultHero& hero : result.resultHeroes)
        if (Me().Get<HeroMgr>().Find(hero.hero->id)) own.Add(LoadoutOf(*hero.hero));
    if (isPvp)
        for (const MemHero& hero : result.enemyHeroes)
            if (HeroMgr::GetDef(hero.id)) enemies.Add(LoadoutOf(hero));

    const auto text = [](double value) { return std::to_string(Truncate(value)); };
    const int mastery = MasteryOf(battle.campaign);
    const std::string unknown = "-1";
    const bool isRated = result.pvpSelf.Has() && result.pvpSelf->ratingNty.Has();
    TraceValues values{{"play_id", Me().UserId()},
                       {"mode", EnumName(battle.mode->mode)},
                       {"defender_id", battle.opponent},
                       {"enemy_power", result.pvpOpponent.Has() ? std::to_string(result.pvpOpponent->power) : ""},
                       {"defeat_enemy_hp_left", "0"},
                       {"damage_physical", text(physical)},
                       {"damage_magical", text(magical)},
                       {"damage_taken_physical", text(takenPhysical)},
                       {"damage_taken_magical", text(takenMagical)},
                       {"battle_autocombat", Flag(AutoBattleModeUsed)},
                       {"energy_used", "0"},
                       {"map_name", battle.campaign},
                       {"mission_number", std::to_string(MissionOf(battle))},
                       {"mastery_number", std::to_string(mastery)},
                       {"mission_attempt_count", unknown},
                       {"is_revenge", Flag(CombatMessage::IsRevenge())},
                       {"is_pvp", Flag(isPvp)},
                       {"length_ms", unknown},
                       {"pause_time_ms", unknown},
                       {"end_type", EnumName(result.result)},
                       {"min_frame_rate", unknown},
                       {"avg_frame_rate", unknown},
                       {"leaderboard_change", isRated ? std::to_string(result.pvpSelf->ratingNty->ratingOffset) : "0"},
                       {"hard_currency_change", std::to_string(CountOf(result, GameGemCurrency))},
                       {"soft_currency_2_change", std::to_string(CountOf(result, GameAbilityCurrency))},
                       {"soft_currency_change", std::to_string(CountOf(result, GameGoldCurrency))},
                       {"resources_change", ThingsOf(result)},
                       {"player_loadout", own.Write()},
                       {"defender_loadout", enemies.Write()}};
    if (isPvp && result.pvpOpponent.Has() && result.pvpOpponent->ratingNty.Has())
        values.emplace_back("defender_leaderboard_change", std::to_string(result.pvpOpponent->ratingNty->ratingOffset));
    Trace("play_ends", values);
}

} // namespace kelmor
