#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/Frames.h"
#include "support/PlayerAtHome.h"

#include "assets/LooseBundles.h"
#include "battle/team/HeroItems.h"
#include "collection/chests/GameTreasurePlatform.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/draw/Picture.h"
#include "engine/ui/UIRows.h"

#include <algorithm>

using namespace kelmor;

namespace
{

constexpr int kHeroes = 40;

std::vector<UIBattlePlayerHeroInfo> Heroes()
{
    constexpr const char* kModels[]{"HC101_Harl",  "HC101_Maren",   "HC101_Tilo",     "HC101_Jorun",  "HC101_Runa",
                                    "HC101_Wenna", "HC101_Borek",   "HC101_Gisla",    "HC101_Osk",    "HC101_Vigga",
                                    "HC101_Torge", "HC101_Sael",    "MC001_Reaver",   "MC001_Bowman", "MC001_Wolf",
                                    "MC001_Briar", "MC001_Speaker", "MC001_Stoneman", "MC001_Rask",   "MC001_Smith"};
    std::vector<UIBattlePlayerHeroInfo> heroes(kHeroes);
    for (std::size_t i = 0; i < heroes.size(); ++i) {
        heroes[i].id = std::to_string(i);
        heroes[i].heroModel = std::string("RIG_") + kModels[i % std::size(kModels)];
        heroes[i].level = 1;
    }
    return heroes;
}

// A frame as in a window, which is only drawn if something has changed. Returns the number of frames drawn so far.
long Frame()
{
    static Picture picture(1920, 1080);
    static std::uint64_t shown = 0;
    static long drawn = 0;
    Engine::Step(1.0 / 60);
    if (std::exchange(shown, Screen::Changes()) != Screen::Changes()) {
        Screen::Draw(picture);
        ++drawn;
    }
    return drawn;
}

void Portraits(UIRoot& root)
{
    auto& list = Object::Make("list", &root.GetObject()).Add<UIRows<UIBattlePlayerHeroItem>>();
    list.SetRoom({900, 400});
    list.Show(Heroes());
    for (int i = 0; i < 60; ++i) Frame();
    const long before = Frame();
    for (int i = 0; i < 60; ++i) Frame();
    Show("pictures drawn in a second of portraits at rest", static_cast<double>(Frame() - before), "", AtMost(0));
    std::size_t most = 0;
    double slowest = 0;
    for (const int to : {kHeroes - 1, 0, kHeroes - 1, 0}) {
        list.ScrollTo(to);
        for (int i = 0; i < 60; ++i) {
            const double begun = Spent(CLOCK_PROCESS_CPUTIME_ID);
            Frame();
            slowest = std::max(slowest, Spent(CLOCK_PROCESS_CPUTIME_ID) - begun);
        }
        most = std::max(most, Object::FindAll<Stage>().size());
    }
    Show("stages for 40 portraits, scrolled down and up", static_cast<double>(most), "", AtMost(15));
    Show("the slowest frame, of both processors' time", slowest * 1e3, "ms", AtMost(40));
    list.GetObject().DestroyNow();
}

double PerFrame(int frames)
{
    const double begun = Spent(CLOCK_PROCESS_CPUTIME_ID);
    for (int i = 0; i < frames; ++i) Frame();
    return (Spent(CLOCK_PROCESS_CPUTIME_ID) - begun) / frames * 1e3;
}

void OneHero(UIRoot& root)
{
    auto& view = Object::Make("hero", &root.GetObject()).Add<UIStage>();
    view.viewer = "HeroViewer";
    view.SetSize({660, 640});
    view.Show({.name = "RIG_HC101_Harl"});
    for (int i = 0; i < 60; ++i) Frame();
    Show("a frame of a hero on his screen, of both processors' time", PerFrame(60), "ms", AtMost(30));
    view.GetObject().DestroyNow();
}

void ChestRoom(UIRoot& root)
{
    // A character walks in the city behind the screen.
    Use(CharacterDef::Load("RIG_HC101_Harl", LoadType::City));
    auto& view = Object::Make("room", &root.GetObject()).Add<UITreasureView>();
    for (int i = 0; i < 60; ++i) Frame();
    Show("a frame of the chest room, of both processors' time", PerFrame(60), "ms", AtMost(15));
    view.Room()->TurnTo("Gold", false);
    Show("the same while it turns", PerFrame(30), "ms", AtMost(70));
}

} // namespace

int main()
{
    UseTwoProcessors();
    PlayerAtHome();
    SetLogLevel(4);
    UseLooseBundles(SourceFolder("data/bundles"));
    auto& root = Object::Make("UI Root").Add<UIRoot>();
    Portraits(root);
    OneHero(root);
    ChestRoom(root);
    return Verdict();
}
