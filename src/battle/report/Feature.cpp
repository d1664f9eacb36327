#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/report/FightHistory.h"
#include "battle/report/GameScreenCombatReport.h"
#include "battle/report/GameScreenCombatReportPVP.h"
#include "battle/report/GameScreenRaidReport.h"
#include "battle/report/ReplayDialogs.h"
#include "battle/report/Sharing.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroRows.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "collection/units/HeroCards.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "engine/Localisation.h"
#include "net/Answers.h"
#include "player/Player.h"
#include "proto/alliance.pb.h"

namespace kelmor
{
using namespace proto;

namespace
{
MsgWorldBossCampaignResultRsp SampleBoss()
{
    return {.progress = 2534,
            .progressInc = 500,
            .damageDealt = 128'400,
            .damageReward = GameThingInfo{.thing = GameGoldCurrency, .count = 1200},
            .lootDrops = {{.thing = GameGemCurrency, .count = 20},
                          {.thing = GameGoldCurrency, .count = 5000},
                          {.thing = GameFoodCurrency, .count = 30}}};
}

// Shows the report of a sample battle, for developers.
template <BattleMode mode, CombatResult result = CombatResult_Victory, SiegeBuildingType building = SIEGE_BUILDING_CITADEL>
void ShowSampleReport()
{
    Battle& battle = Battle::Enter();
    battle.mode = &ModeOf(mode);
    battle.campaign = "C1_E3_Normal";
    MsgCombatEndRsp end{.result = result,
                        .score = 70,
                        .deadHeroes = {"HC003"},
                        .enemyDeadHeros = {"HC006", "HC007", "HC008"},
                        .rewards = {{.thing = GameGoldCurrency, .count = 320},
                                    {.thing = GameAbilityCurrency, .count = 45},
                                    {.thing = GameExp, .count = 60}}};
    for (const char* id : {"HC001", "HC002", "HC003", "HC004", "HC005"}) {
        MemHero hero = Me().Get<HeroMgr>().GetHero(id, true)->info;
        const int before = hero.exp;
        hero.exp += 30;
        const TroopInfo* troop = Me().Get<TroopOverrideMgr>().Of(hero);
        end.resultHeroes.push_back({.hero = std::move(hero), .leveledUp = id == std::string("HC002"), .lastExp = before});
        if (troop) end.resultHeroes.back().lastTacit = troop->tacitValue - 1;
    }
    for (const char* hero : {"HC006", "HC007", "HC008", "HC009", "HC010"}) end.enemyHeroes.push_back(NewHero(hero, 2));
    // A part of the price is returned.
    if (result != CombatResult_Victory) end.rewards = {{.thing = GameFoodCurrency, .count = 8}};
    end.pvpOpponent = CombatPvpEndPlayerData{.userName = "Torvald",
                                             .level = 38,
                                             .ratingNty = CombatPvpRatingNty{.orgRating = 1380, .ratingOffset = -14},
                                             .power = 41'200,
                                             .portrait = "portrait_torge"};
    end.pvpSelfMini = CombatPvpRatingNty{.orgRating = 1402, .ratingOffset = 16};
    end.siegeBuilding = building;
    end.siegeSelf = CombatEndSiegePlayerData{.orgRating = 900, .ratingOffset = 12};
    end.siegeOpponent = CombatEndSiegePlayerData{
        .name = "Torvald", .level = 38, .portrait = "portrait_torge", .orgRating = 870, .ratingOffset = -9};
    end.realmResult = CombatRealmResult{.tier = 3, .stage = 2, .progress = 0.7f, .maxProgress = 1};
    end.dungeon = Dungeon{.tier = 4};
    end.randomDungeonResult = CombatRandomDungeonResult{.progress = 0.54f, .timeBonusGold = 120};
    end.allianceWarResult = MsgAllianceWarResultRsp{.victoryPoint = 250, .victoryPointGeneration = 4};
    end.firstTimeVictory = mode == BATTLE_MODE_ALLIANCE_WAR;
    end.awakeningResult = CombatAwakeningResult{.progress = 6400, .progressInc = 1200, .damageDealt = 84'000};
    end.allianceCampaignResult = AllianceCampaignResult{
        .progress = 2534, .progressInc = 500, .damageDealt = 128'400, .lootDrops = SampleBoss().lootDrops};
    end.worldBossCampaignResult = end.allianceMiniBossResult = SampleBoss();
    CombatMgr::Instance().ShowReport(std::move(end));
}

UICombatReportStats SampleStats()
{
    UICombatReportStats stats{.playerName = "Ansa", .opponentName = Localisation::Get("CAMPAIGN/ENEMY_NAME")};
    int amount = 4800;
    for (const char* hero : {"HC001", "HC002", "HC003", "HC004", "HC005"}) {
        const HeroDef* def = HeroTables::GetDef(hero);
        const float share = static_cast<float>(amount) / 4800;
        stats.playerHeroes.push_back({.id = hero,
                                      .icon = def ? HeroTables::GetPortrait(*def, 0) : "",
                                      .frame = FrameColorOf(3, {}),
                                      .level = 40,
                                      .damageDealt = amount,
                                      .damageTaken = 5200 - amount,
                                      .healingDealt = amount / 6,
                                      .energyCount = static_cast<float>(amount) / 700,
                                      .dealtProgress = share,
                                      .takenProgress = 1 - share,
                                      .healingDealtProgress = share / 2});
        amount = amount * 3 / 4;
    }
    stats.opponentHeros = {stats.playerHeroes.rbegin(), stats.playerHeroes.rend()};
    stats.playerDamageSummary = stats.opponentDamageSummary = 14'643;
    stats.playerHealingSummary = stats.opponentHealingSummary = 2440;
    stats.battleId = 4711;
    stats.canShare = stats.canAvenge = true;
    return stats;
}
} // namespace

const Feature battleReports = [](Game& game) {
    CombatReplay::s_sharing = &SharingOf;
    game.answers.On(MSG_SIEGE_RETREAT_RSP, [](const MsgSiegeRetreatRsp& retreat) { // shown like a battle's report
        if (retreat.siegeSelf.Has()) Me().siegeRating = retreat.siegeSelf->orgRating + retreat.siegeSelf->ratingOffset;
        const bool isInBattle = ClientContext::Instance().GetStackTopType() == ContextNodeType::Battle; // or reads its report
        if (isInBattle || !CombatMgr::Instance().IsIdle()) return;
        Battle::Enter().mode = &ModeOf(BATTLE_MODE_CITY_SIEGE);
        CombatMgr::Instance().ShowReport(ResultOfRetreat(retreat), "screen_siege_map_retreat");
    });
    const auto add = [&]<class Screen>(std::type_identity<Screen>, const char* name, const char* prefab, void (*sample)()) {
        game.screens.Add<Screen>(name, {.prefab = prefab, .seeThrough = true}).sample = sample;
    };
    const std::type_identity<GameScreenCombatReport> plain;
    const std::type_identity<GameScreenCombatReportPVP> pvp;
    const std::type_identity<GameScreenRaidReport> raid;
    constexpr const char *kPlain = "Game/screen_combatreport", *kPvp = "Game/screen_combatreportpvp",
                         *kRaid = "Game/screen_raidreport";
    add(plain, "CombatReport", kPlain, &ShowSampleReport<BATTLE_MODE_CAMPAIGN>);
    add(plain, "TournamentCombatReport", kPlain, &ShowSampleReport<BATTLE_MODE_TOURNAMENT, CombatResult_Defeat>);
    add(plain, "AllianceWarReport", kPlain, &ShowSampleReport<BATTLE_MODE_ALLIANCE_WAR>);
    add(plain, "CombatReportSiegeFortress", kPlain,
        &ShowSampleReport<BATTLE_MODE_CITY_SIEGE, CombatResult_Victory, SIEGE_BUILDING_FORTRESS1>);
    add(plain, "RolReport", kPlain, &ShowSampleReport<BATTLE_MODE_DUNGEON>);
    add(plain, "RandomDungeonReport", kPlain, &ShowSampleReport<BATTLE_MODE_RANDOM_DUNGEON>);
    add(pvp, "CombatReportPvp", kPvp, &ShowSampleReport<BATTLE_MODE_SIEGE>);
    add(pvp, "CombatReportSiege", kPvp, &ShowSampleReport<BATTLE_MODE_CITY_SIEGE>);
    add(raid, "AllianceCampaignReport", kRaid, &ShowSampleReport<BATTLE_MODE_ALLIANCE_CAMPAIGN>);
    add(raid, "AllianceMiniCampaignReport", kRaid, &ShowSampleReport<BATTLE_MODE_ALLIANCE_MINIBOSS>);
    add(raid, "WorldBossCampaignReport", kRaid, &ShowSampleReport<BATTLE_MODE_WORLDBOSS>);
    add(raid, "AwakeningCampaignReport", kRaid, &ShowSampleReport<BATTLE_MODE_AWAKENING>);
    game.dialogs.Add<GameDialogReplayInfo>("ReplayInfo", {.prefab = "Game/dialog_replayinfo"}).sample = [] {
        ShowDialog("ReplayInfo", UIReplayInfo(*SampleFight(16, false)));
    };
    game.dialogs.Add<GameDialogRaidFights>("RaidFights", {.prefab = "Game/dialog_raidfights", .ofScreen = true}).sample = [] {
        const auto about = [](const char* place, int ratingChange) {
            auto fight = std::make_shared<UIReplayInfo>(*SampleFight(ratingChange, false));
            fight->place = place;
            fight->revengeCallback = nullptr;
            return fight;
        };
        UIReplayInfo raid = *SampleFight(18, false);
        raid.attacker.resourceChange = 140;
        raid.battleList = {about("Citadel", 1), about("Fortress 2", -1)};
        Show(RaidFightsOf(raid));
    };
    game.dialogs.Add<GameDialogReplayShare>("ReplayShare", {.priority = 70}).sample = [] {
        Show(UIReplayShare{true, "Ansa against Torvald"});
    };
    game.dialogs
        .Add<GameDialogCombatReportStats>("CombatReportStats",
                                          {.priority = 80, .prefab = "Game/dialog_combatreportstats", .ofScreen = true})
        .sample = [] { Show(SampleStats()); };
};

} // namespace kelmor
