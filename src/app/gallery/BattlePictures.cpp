#include "app/gallery/Pictures.h"

#include "app/gallery/Shots.h"
#include "battle/CombatObjMgr.h"
#include "battle/CommandRunner.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/army/Army.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CreateArmy.h"
#include "collection/heroes/HeroRows.h"
#include "engine/Log.h"
#include "net/CombatMessage.h"

#include <fmt/format.h>

namespace kelmor
{
using namespace proto;

namespace
{
void Reinforce(const char* hero, Team team)
{
    MemHero record = NewHero(hero, 3);
    record.level = 20;
    CreateArmy(
        {.hero = MakeHero(std::move(record)), .id = CommandRunner::CreateHeroId(team), .team = team, .row = 2, .column = 2});
}
} // namespace

bool DrawBattle(const std::filesystem::path& folder)
{
    constexpr double kHeight = 14; // seconds after its beginning
    CombatMgr& battle = CombatMgr::Instance();
    CombatMessage::SendCampaignCombatInitReq("C3_E3", CampaignDifficultyNormal, "");
    if (!RunUntil([&] { return battle.IsInDeploy(); }, 30)) {
        LogError("no battle to be drawn");
        return false;
    }
    Reinforce("HC003", TEAM_FRIEND);
    Reinforce("HC008", TEAM_ENEMY);
    Run(1);
    battle.FinishDeploy();
    RunUntil([&] { return battle.IsInCombat(); }, 10);
    const auto isOver = [&] { return !battle.IsInCombat(); };
    const auto picture = [&](int second) { // during the battle; the last ones only if it lasts that long
        return isOver() || SaveShot(folder, fmt::format("Fight{:02}", second));
    };
    SetScreen(1280, 720); // early, because the camera follows the screen's shape slowly
    RunUntil(isOver, 5);
    bool areAllThere = picture(5);
    RunUntil(isOver, kHeight - 5);
    areAllThere &= picture(14);
    for (Army* army : CombatObjMgr::GetAllArmies()) {
        if (army->ICO_Team != TEAM_FRIEND || !army->ActiveAbility().IsReady() || !army->ActiveAbility().AiHasTarget) continue;
        TriggerCommanderAbility(army->ICO_Id); // as if the player had tapped the hero
        break;
    }
    areAllThere &= !RunUntil(isOver, 0.45) && SaveInAllShapes(folder, "CombatNew");
    SetScreen(1280, 720);
    for (const int second : {23, 38}) {
        RunUntil(isOver, second == 23 ? 8 : 15);
        areAllThere &= picture(second);
    }
    return areAllThere;
}

} // namespace kelmor
