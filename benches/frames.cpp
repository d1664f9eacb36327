#include "support/Frames.h"
#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/Pages.h"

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
#include "engine/Renderer.h"
#include "engine/Resources.h"
#include "engine/Screen.h"
#include "engine/Template.h"
#include "engine/draw/Fonts.h"
#include "engine/ui/UIFollow.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <fmt/core.h>
#include <fstream>

using namespace kelmor;
using namespace kelmor::proto;

namespace
{
// Prints the slowest pages of the gallery. KELMOR_PAGE names one screen or dialog to measure only that.
void ShowPages()
{
    const char* only = std::getenv("KELMOR_PAGE");
    std::vector<PageTime> pages = MeasurePages(only ? only : "");
    Show("pages of the gallery", static_cast<double>(pages.size()), "", AtLeast(1));
    if (const char* folder = std::getenv("KELMOR_PICTURES")) { // name, frame, both processors' time, first picture, memory
        std::ofstream table(std::string(folder) + "/pages.txt");
        for (const PageTime& page : pages)
            table << fmt::format("{} {:.1f} {:.1f} {:.1f} {:.0f}\n", page.name, page.frame * 1e3, page.processors * 1e3,
                                 page.first * 1e3, page.memory);
    }
    const auto show = [&](const char* what, double PageTime::* time, double most) {
        std::ranges::stable_sort(pages, std::ranges::greater(), time);
        fmt::print("{}, the slowest:\n", what);
        for (std::size_t i = 0; i < std::min<std::size_t>(pages.size(), 10); ++i)
            Show("    " + pages[i].name, pages[i].*time * 1e3, "ms", AtMost(most));
    };
    show("a frame of a page on two processors", &PageTime::frame, 1000.0 / 30);
    show("both processors' time for it", &PageTime::processors, 60);
    show("the first picture of a page", &PageTime::first, 300);
    // Each page is visited once, as in an hour of play. Hidden pages must give back what they were drawn with.
    double memory = 0;
    for (const PageTime& page : pages) memory = std::max(memory, page.memory);
    Show("memory, at most", memory, "MB", AtMost(300));
}
} // namespace

// All pages of the gallery, and a battle of ten armies with everything that is drawn. At 1920 × 1080, on a device with two
// processors, in the quality that the game chooses for it.
int main()
{
    ShowPages();
    if (std::getenv("KELMOR_PAGE")) return Verdict();
    UseTwoProcessors();
    SetLogLevel(4);
    SetResourceFolder(SourceFolder("data"));
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    DeviceFacts& device = Device::Facts();
    device.screenWidth = 1920;
    device.screenHeight = 1080;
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
    Frames(4 * 60); // until the armies have met

    const FrameTime drawn = DrawFrames(300, [](int) {});
    if (const char* folder = std::getenv("KELMOR_PICTURES")) Screen::Save(std::string(folder) + "/frames.png");
    Show("a frame of ten armies on two processors", drawn.real * 1e3, "ms", AtMost(1000.0 / 30));
    Show("and of both processors' time", drawn.processors * 1e3, "ms", AtMost(42));
    SceneLook::detail = SceneLook::Detail::Full; // "High" where there are four processors or more
    const FrameTime high = DrawFrames(100, [](int) {});
    Show("the same at High, all processors' time", high.processors * 1e3, "ms", AtMost(80));
    return Verdict();
}
