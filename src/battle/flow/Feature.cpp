#include "battle/Battle.h"
#include "battle/CombatCommandSender.h"
#include "battle/Modes.h"
#include "battle/deploy/Deploying.h"
#include "battle/deploy/GameScreenCombatDeploy.h"
#include "battle/flow/IncompleteBattle.h"
#include "battle/report/GameScreenCombatReport.h"
#include "battle/show/camera/CombatCameraControl.h"
#include "battle/ui/CombatArmyHUD.h"
#include "battle/ui/GameScreenCombatNew.h"
#include "collection/heroes/HeroMgr.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "engine/Localisation.h"
#include "net/Answers.h"
#include "net/PlayerMessage.h"
#include "proto/player.pb.h"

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

const Feature battle = [](Game& game) {
    game.screens.Add<GameScreenCombatDeploy>("CombatDeploy", {.seeThrough = true});
    game.screens.Add<GameScreenCombatNew>("CombatNew", {.prefab = "Game/screen_combat", .seeThrough = true});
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
    CombatMgr::OnFieldSeen.Add(&CombatCameraControl::Watch);
    CombatCameraControl::s_isMovingArmy = &DeployMgr::IsMovingArmy;
    CombatMgr::OnDeploying.Add(&DeployMgr::Show);
    CombatMgr::OnArmySeen.Add(&CombatArmyHUD::Create);
    game.nodes.AddMode(GAMEMODE_BATTLE, &CombatMgr::Instance);
    game.answers.On(MSG_COMBAT_INIT_RSP, &CombatMgr::HandleLoadBattle);
    game.answers.On(MSG_COMBAT_REPLAY_SEGMENT_RSP, &CombatCommandSender::HandleCombatReplaySegmentRsp);
    game.answers.OnError(MSG_COMBAT_REPLAY_SEGMENT_REQ, [](ErrorCode) {}); // it is sent again
    game.answers.On(MSG_COMBAT_END_RSP, &CombatMgr::HandleCombatResult, Errors::Mine);
    game.answers.OnError(MSG_COMBAT_END_REQ, [](ErrorCode error) { CombatMgr::Instance().HandleCombatResult(nullptr, error); });
    PlayerMessage::OnPlayerDataAsked().Add([](MsgPlayerDataReq& request) {
        if (const auto battle = GetIncompleteBattle())
            request.incompleteBattle = IncompleteBattle{
                .battleId = battle->battleId, .aliveHero = battle->aliveHero, .oppoAliveHero = battle->oppoAliveHero};
    });
};

} // namespace kelmor
