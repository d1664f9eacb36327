#include "support/Bench.h"
#include "support/PlayerAtHome.h"

#include "collection/heroscreen/GameScreenHero.h"
#include "config/SheetSource.h"
#include "engine/Engine.h"
#include "ui/GameUI.h"

#include <chrono>

using namespace kelmor;

namespace
{

// The slowest of several frames, in milliseconds. `act` is called before each.
template <class Act>
double Slowest(int frames, const Act& act)
{
    double slowest = 0;
    for (int i = 0; i < frames; ++i) {
        const auto start = std::chrono::steady_clock::now();
        act();
        Engine::Step(1.0 / 60);
        slowest =
            std::max(slowest, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    return slowest;
}

} // namespace

// Two hundred heroes. Their power is read many times a second, so it is only calculated again after a change. Their screen has
// to react within a frame.
int main()
{
    Player& player = PlayerAtHome();
    player.SetLevel(50);
    std::vector<proto::PropertyItem> bag{{.name = "Elixir_Small", .number = 100000}};
    for (const ItemDef& item : ItemMgr::All()) bag.push_back({.name = item.id, .number = 3});
    player.SetItems(std::move(bag));
    HeroMgr& heroes = player.Get<HeroMgr>();
    std::vector<proto::MsgHeroInfo> all;
    std::vector<std::string> ids;
    for (int i = 0; i < 200; ++i) {
        ids.push_back(HeroMgr::MakeHeroId("HC001", "", std::to_string(i)));
        proto::MemHero& hero = all.emplace_back().heroInfo.Make();
        hero = NewHero(ids.back(), 5);
        hero.colorRank = 12;
    }
    heroes.Load(std::move(all));

    const Hero one = *heroes.All().front();
    const auto [unchanged, changed] = Fastest([&] { Use(heroes.GetTotalMaxPower()); },
                                              [&] {
                                                  heroes.UpdateHero(one);
                                                  Use(heroes.GetTotalMaxPower());
                                              });
    Show("power of 200 heroes", unchanged * 1e3, "ms", AtMost(0.02));
    Show("the same after one got better", changed * 1e3, "ms", AtMost(0.02));

    UIRoot& root = Object::Make("UI Root").Add<UIRoot>();
    Object::Make("UI").Add<GameUIObjects>().MainUI.push_back(root);
    HeroSnapshot& shown = HeroSnapshot::Instance();
    shown.SetHeroes(ids);
    GameUI::SwitchScreen("Hero", false, shown);
    Slowest(60, [] {});
    const auto& screen = *Object::Find("screen_hero")->Get<GameScreenHero>();
    screen.statLess->expItemListView->items->Cell(0)->Tell(OnPress_, true);
    Show("slowest frame while an elixir is held", Slowest(120, [] {}), "ms", AtMost(4));
    screen.statLess->expItemListView->items->Cell(0)->Tell(OnPress_, false);
    Show("slowest frame when another hero is chosen", Slowest(60, [&] { shown.Step(1); }), "ms", AtMost(8));

    Slowest(60, [] {});
    bool opens = true;
    const auto open = [&] {
        if (std::exchange(opens, false)) GameUI::SwitchScreen("HeroCouncil", false, shown);
    };
    Show("slowest frame when the list of 200 heroes opens", Slowest(10, open), "ms", AtMost(10));
    SetSheetSource(nullptr);
    return Verdict();
}
