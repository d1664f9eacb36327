#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/report/GameScreenCombatReport.h"
#include "collection/heroes/HeroMgr.h"
#include "core/Game.h"
#include "engine/Localisation.h"

namespace kelmor
{
using namespace proto;

// A victory as the campaign gives it.
static void ShowSampleReport()
{
    Battle::Enter().mode = &ModeOf(BATTLE_MODE_CAMPAIGN);
    MsgCombatEndRsp result{.result = CombatResult_Victory,
                           .score = 90,
                           .deadHeroes = {"HC003"},
                           .rewards = {{.thing = GameGoldCurrency, .count = 320}, {.thing = GameAbilityCurrency, .count = 45}}};
    for (const char* hero : {"HC001", "HC002", "HC003", "HC004", "HC005"})
        result.resultHeroes.push_back({.hero = HeroMgr::GetSummonedHeroInfo(hero), .leveledUp = hero == std::string("HC002")});
    CombatMgr::Instance().ShowReport(std::move(result));
}

const Feature battleReports = [](Game& game) {
    game.screens.Add<GameScreenCombatReport>("CombatReport", {.prefab = "Game/screen_combatreport", .seeThrough = true})
        .sample = &ShowSampleReport;
    game.dialogs.Add<GameDialogCombatReportStats>("CombatReportStats", {.prefab = "Game/dialog_combatreportstats"}).sample =
        [] {
            UICombatReportStats stats{.playerName = "Ansa", .opponentName = Localisation::Get("CAMPAIGN/ENEMY_NAME")};
            int amount = 4800;
            for (const char* hero : {"HC001", "HC002", "HC003", "HC004", "HC005"}) {
                const HeroDef* def = HeroTables::GetDef(hero);
                const float share = static_cast<float>(amount) / 4800;
                stats.playerHeroes.push_back({.id = hero,
                                              .icon = def ? HeroTables::GetPortrait(*def, 0) : "",
                                              .damageDealt = amount,
                                              .damageTaken = 5200 - amount,
                                              .healingDealt = amount / 6,
                                              .dealtProgress = share,
                                              .takenProgress = 1 - share,
                                              .healingDealtProgress = share / 2});
                amount = amount * 3 / 4;
            }
            stats.opponentHeros = {stats.playerHeroes.rbegin(), stats.playerHeroes.rend()};
            Show(std::move(stats));
        };
};

} // namespace kelmor
