#include "app/ClashPictures.h"

#include "assets/LooseBundles.h"
#include "assets/effects/FXMgr.h"
#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/abilities/EnemyBot.h"
#include "battle/ai/ArmyAI.h"
#include "battle/flow/CreateArmy.h"
#include "battle/show/camera/CombatCameraControl.h"
#include "collection/heroes/HeroRows.h"
#include "config/Configurations.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "engine/Screen.h"
#include "engine/Template.h"

namespace kelmor
{
using namespace proto;

static void Place(const char* hero, Team team, int row)
{
    const int level = team == TEAM_FRIEND ? 14 : 9;
    MemHero record = NewHero(hero, 1);
    record.level = level;
    record.colorRank = 9;
    record.abilityLevels = {1, level, level, -1, -1};
    CreateArmy({.hero = MakeHero(std::move(record)), .id = CommandRunner::CreateHeroId(team), .team = team, .row = row});
}

bool DrawFields(const std::filesystem::path& folder)
{
    UseLooseBundles(GameFolder() + "/bundles");
    FXMgr::Install();
    Configuration().LoadGameConfig();
    Device::Facts().screenWidth = 1280;
    Device::Facts().screenHeight = 720;
    std::filesystem::create_directories(folder);
    bool areAllThere = true;
    for (const auto& file : std::filesystem::directory_iterator(GameFolder() + "/resources/scenes/battle")) {
        const std::string name = file.path().stem().string();
        const TemplatePtr field = FindTemplate("scenes/battle/" + name);
        if (!field) return false;
        Object& stage = field->Copy(nullptr);
        CombatCameraControl::Watch();
        Battle::Enter().mode = &ModeOf(BATTLE_MODE_CAMPAIGN);
        Random::Seed(3);
        CombatTimebase::Instance();
        for (const int row : {1, 2, 3}) {
            Place(row == 2 ? "HC003" : "HC001", TEAM_FRIEND, row);
            Place(row == 2 ? "HC005" : "HC004", TEAM_ENEMY, row);
        }
        for (ArmyAI* mind : CombatObjMgr::GetAllAIs()) mind->BeginCombat();
        for (const double end = Clock::Game() + 9; Clock::Game() < end;) Engine::Step(1.0 / 60);
        areAllThere &= Screen::Save(folder / (name + ".png"));
        CombatObjMgr::Clear();
        stage.DestroyNow();
    }
    return areAllThere;
}

bool DrawClash(const std::filesystem::path& folder)
{
    UseLooseBundles(GameFolder() + "/bundles");
    FXMgr::Install();
    Configuration().LoadGameConfig();
    Device::Facts().screenWidth = 1920;
    Device::Facts().screenHeight = 1080;
    const TemplatePtr field = FindTemplate("scenes/battle/Meadows");
    if (!field) return false;
    Object& stage = field->Copy(nullptr);
    CombatCameraControl::Watch();

    Battle::Enter().mode = &ModeOf(BATTLE_MODE_CAMPAIGN);
    Random::Seed(3);
    CombatTimebase::Instance();
    EnergyMgr::ResetBoth();
    Place("HC001", TEAM_FRIEND, 1);
    Place("HC003", TEAM_FRIEND, 2);
    Place("HC004", TEAM_ENEMY, 1);
    Place("HC005", TEAM_ENEMY, 2);

    const auto isOver = [] { return !Battlefield::HasEnemies(TEAM_FRIEND) || !Battlefield::HasEnemies(TEAM_ENEMY); };
    const auto run = [&](double seconds, bool untilOver = false) {
        for (const double end = Clock::Game() + seconds; Clock::Game() < end && !(untilOver && isOver());)
            Engine::Step(1.0 / 60);
    };
    const auto save = [&](const char* name) {
        Screen::Save(folder / name); // from the last picture to this one everybody glides
        run(0.4);
        return Screen::Save(folder / name);
    };
    std::filesystem::create_directories(folder);
    run(1);
    bool areAllThere = save("Clash1.png");
    for (ArmyAI* mind : CombatObjMgr::GetAllAIs()) mind->BeginCombat();
    EnemyBot::EnableCombat(TEAM_FRIEND, true);
    EnemyBot::StartCombat();
    run(6);
    areAllThere &= save("Clash2.png");
    run(200, true);
    for (ArmyAI* mind : std::vector(CombatObjMgr::GetAllAIs()))
        if (mind->MyArmy->IsAlive()) mind->Victory();
    run(2);
    areAllThere &= save("Clash3.png");
    CombatObjMgr::Clear();
    stage.DestroyNow();
    return areAllThere;
}

} // namespace kelmor
