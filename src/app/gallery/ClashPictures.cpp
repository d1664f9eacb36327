#include "app/gallery/Pictures.h"

#include "app/gallery/Shots.h"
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
#include "engine/Random.h"
#include "engine/Resources.h"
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

// An empty battlefield, seen as in a fight. Null: there is no such one.
static Object* EnterField(const std::string& name)
{
    const TemplatePtr field = FindTemplate("scenes/battle/" + name);
    if (!field) return nullptr;
    Object& stage = field->Copy(nullptr);
    CombatCameraControl::Watch();
    Battle::Enter().mode = &ModeOf(BATTLE_MODE_CAMPAIGN);
    Random::Seed(3);
    CombatTimebase::Instance();
    EnergyMgr::ResetBoth();
    return &stage;
}

bool DrawFields(const std::filesystem::path& folder)
{
    UseLooseBundles(GameFolder() + "/bundles");
    FXMgr::Install();
    Configuration().LoadGameConfig();
    SetScreen(1280, 720);
    bool areAllThere = true;
    for (const auto& file : std::filesystem::directory_iterator(GameFolder() + "/resources/scenes/battle")) {
        const std::string name = file.path().stem().string();
        Object* stage = EnterField(name);
        if (!stage) return false;
        for (const int row : {1, 2, 3}) {
            Place(row == 2 ? "HC003" : "HC001", TEAM_FRIEND, row);
            Place(row == 2 ? "HC005" : "HC004", TEAM_ENEMY, row);
        }
        for (ArmyAI* mind : CombatObjMgr::GetAllAIs()) mind->BeginCombat();
        Run(9);
        areAllThere &= SaveShot(folder, name);
        CombatObjMgr::Clear();
        stage->DestroyNow();
    }
    return areAllThere;
}

bool DrawClash(const std::filesystem::path& folder)
{
    UseLooseBundles(GameFolder() + "/bundles");
    FXMgr::Install();
    Configuration().LoadGameConfig();
    SetScreen(1920, 1080);
    Object* stage = EnterField("Meadows");
    if (!stage) return false;
    Place("HC001", TEAM_FRIEND, 1);
    Place("HC003", TEAM_FRIEND, 2);
    Place("HC004", TEAM_ENEMY, 1);
    Place("HC005", TEAM_ENEMY, 2);

    const auto isOver = [] { return !Battlefield::HasEnemies(TEAM_FRIEND) || !Battlefield::HasEnemies(TEAM_ENEMY); };
    const auto save = [&](const char* name) {
        SaveShot(folder, name); // shows the positions interpolated since the last picture
        Run(0.4);
        return SaveShot(folder, name);
    };
    Run(1);
    bool areAllThere = save("Clash1");
    for (ArmyAI* mind : CombatObjMgr::GetAllAIs()) mind->BeginCombat();
    EnemyBot::EnableCombat(TEAM_FRIEND, true);
    EnemyBot::StartCombat();
    Run(6);
    areAllThere &= save("Clash2");
    RunUntil(isOver, 200);
    for (ArmyAI* mind : std::vector(CombatObjMgr::GetAllAIs()))
        if (mind->MyArmy->IsAlive()) mind->Victory();
    Run(2);
    areAllThere &= save("Clash3");
    CombatObjMgr::Clear();
    stage->DestroyNow();
    return areAllThere;
}

} // namespace kelmor
