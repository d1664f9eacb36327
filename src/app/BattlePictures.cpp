#include "app/BattlePictures.h"

#include "battle/CombatObjMgr.h"
#include "battle/CommandRunner.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/army/Army.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CreateArmy.h"
#include "collection/heroes/HeroRows.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Screen.h"
#include "net/CombatMessage.h"

#include <fmt/format.h>

namespace kelmor
{
using namespace proto;

namespace
{
template <class Test>
bool RunUntil(Test test, double atMost)
{
    for (const double end = Clock::Real() + atMost; !test() && Clock::Real() < end;) Engine::Step(1.0 / 60);
    return test();
}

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
    RunUntil([] { return false; }, 1);
    battle.FinishDeploy();
    RunUntil([&] { return battle.IsInCombat(); }, 10);
    const auto picture = [&](int second) { // as it goes on; the last ones only if it lasts so long
        Device::Facts().screenWidth = 1280;
        Device::Facts().screenHeight = 720;
        for (int frame = 0; frame < 3; ++frame) Engine::Step(1.0 / 60);
        return !battle.IsInCombat() || Screen::Save(folder / fmt::format("Fight{:02}.png", second));
    };
    RunUntil([&] { return !battle.IsInCombat(); }, 5);
    bool areAllThere = picture(5);
    RunUntil([&] { return !battle.IsInCombat(); }, kHeight - 5);
    areAllThere &= picture(14);
    for (Army* army : CombatObjMgr::GetAllArmies()) {
        if (army->ICO_Team != TEAM_FRIEND || !army->ActiveAbility().IsReady() || !army->ActiveAbility().AiHasTarget) continue;
        TriggerCommanderAbility(army->ICO_Id); // the player has just tapped him
        break;
    }
    RunUntil([&] { return !battle.IsInCombat(); }, 0.45);
    areAllThere &= battle.IsInCombat();
    for (const auto& [width, height] : {std::pair{1920, 1080}, std::pair{2048, 1536}}) {
        Device::Facts().screenWidth = width;
        Device::Facts().screenHeight = height;
        for (int frame = 0; frame < 3; ++frame) Engine::Step(1.0 / 60);
        const std::filesystem::path shape = folder / fmt::format("{}x{}", width, height);
        std::filesystem::create_directories(shape);
        areAllThere &= Screen::Save(shape / "CombatNew.png");
    }
    for (const int second : {23, 38}) {
        RunUntil([&] { return !battle.IsInCombat(); }, second == 23 ? 8 : 15);
        areAllThere &= picture(second);
    }
    return areAllThere;
}

} // namespace kelmor
