#include "SourceFolder.h"
#include "support/Bench.h"

#include "assets/LooseBundles.h"
#include "assets/effects/FXMgr.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/abilities/EnemyBot.h"
#include "battle/ai/ArmyAI.h"
#include "battle/flow/CreateArmy.h"
#include "battle/show/camera/CombatCameraControl.h"
#include "battle/ui/CombatArmyHUD.h"
#include "collection/heroes/HeroRows.h"
#include "config/Configurations.h"
#include "config/SheetSource.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "engine/Screen.h"
#include "engine/Template.h"
#include "engine/draw/Fonts.h"
#include "engine/ui/UIFollow.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <ctime>
#include <sched.h>
#include <vector>

using namespace kelmor;
using namespace kelmor::proto;

// A fight of ten armies with all that one sees of it, at 1920 × 1080, on a device with two processors.
int main()
{
    cpu_set_t two;
    CPU_ZERO(&two);
    for (int i = 0, found = 0; i < CPU_SETSIZE && found < 2; ++i) {
        cpu_set_t mine;
        sched_getaffinity(0, sizeof mine, &mine);
        if (!CPU_ISSET(i, &mine)) continue;
        CPU_SET(i, &two);
        ++found;
    }
    sched_setaffinity(0, sizeof two, &two);

    SetLogLevel(4);
    SetResourceFolder(SourceFolder("data"));
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    DeviceFacts& device = Device::Facts();
    device.screenWidth = 1920;
    device.screenHeight = 1080;
    device.processors = 2;
    UseLooseBundles(GameFolder() + "/bundles");
    Engine::Begin();
    Fonts::Load();
    FXMgr::Install();
    Configuration().LoadGameConfig();
    const TemplatePtr field = FindTemplate("scenes/battle/Meadows");
    if (!field) return 1;
    field->Copy(nullptr);
    Object::Make("HUD", &Object::Make("UI Root").Add<UIRoot>().GetObject()).Add<UIHudRoot>();
    CombatCameraControl::Watch();

    Battle::Enter().mode = &ModeOf(BATTLE_MODE_CAMPAIGN);
    Random::Seed(3);
    CombatTimebase::Instance();
    EnergyMgr::ResetBoth();
    constexpr std::array kHeroes{"HC001", "HC004", "HC005", "HC003", "HC002"};
    for (const Team team : {TEAM_FRIEND, TEAM_ENEMY})
        for (std::size_t i = 0; i < kHeroes.size(); ++i) {
            MemHero hero = NewHero(kHeroes[i], 1);
            hero.level = 14;
            hero.abilityLevels = {1, 14, 14, -1, -1};
            const bool isBehind = i > 2;
            Army* army = CreateArmy({.hero = MakeHero(std::move(hero)),
                                     .id = CommandRunner::CreateHeroId(team),
                                     .team = team,
                                     .row = isBehind ? static_cast<int>(i) * 2 - 5 : static_cast<int>(i) + 1,
                                     .column = isBehind});
            if (army) CombatArmyHUD::Create(*army);
        }
    for (ArmyAI* mind : CombatObjMgr::GetAllAIs()) mind->BeginCombat();
    EnemyBot::EnableCombat(TEAM_FRIEND, true);
    EnemyBot::StartCombat();
    for (int i = 0; i < 4 * 60; ++i) Engine::Step(1.0 / 60); // until they have met

    Picture screen(1920, 1080);
    std::vector<double> real, processor;
    for (int i = 0; i < 300; ++i) {
        const auto start = std::chrono::steady_clock::now();
        const std::clock_t used = std::clock();
        Engine::Step(1.0 / 30);
        Use(Screen::Changes());
        Screen::Draw(screen);
        processor.push_back(static_cast<double>(std::clock() - used) / CLOCKS_PER_SEC);
        real.push_back(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    if (const char* picture = std::getenv("KELMOR_PICTURES")) screen.Save(std::string(picture) + "/frames.png");
    std::ranges::sort(real);
    std::ranges::sort(processor);
    // The quickest tenth: other programs may want the same two.
    Show("a frame of ten armies on two processors", real[real.size() / 10] * 1e3, "ms", AtMost(1000.0 / 30));
    Show("and of both processors' time", processor[processor.size() / 2] * 1e3, "ms", AtMost(45));
    return Verdict();
}
