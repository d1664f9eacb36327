#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/PlayerAtHome.h"
#include "support/Worlds.h"

#include "assets/LooseBundles.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroRows.h"
#include "config/ServerTime.h"
#include "engine/Engine.h"
#include "engine/ui/UIFollow.h"
#include "modes/siege/GameScreenSiege.h"
#include "player/Player.h"
#include "ui/GameUI.h"

#include <fmt/format.h>

using namespace kelmor;
using namespace kelmor::proto;

// A complete city with all guards: opening it, and keeping its data up to date.
namespace
{
constexpr int kBuildings = 5, kGuards = 2;

SiegeInfo City(Player& player)
{
    std::vector<MsgHeroInfo> heroes;
    SiegeInfo city;
    for (int i = 0; i < kBuildings; ++i) {
        SiegeBuilding& building =
            city.buildings.emplace_back(SiegeBuilding{.type = SiegeMgr::GetSiegeFortressType(i), .level = 5});
        building.produceTime = KUtility::NowMilliSec() - 60'000;
        for (int guard = 0; guard < kGuards; ++guard) {
            const std::string id = fmt::format("HC{:03}", i * kGuards + guard + 1);
            heroes.push_back({.heroInfo = NewHero(id, 3)});
            building.defender.Make().heros.push_back({.id = id, .row = guard});
        }
    }
    player.Get<HeroMgr>().Load(std::move(heroes));
    return city;
}

void Frame() { Engine::Step(1.0 / 60); }
} // namespace

int main()
{
    Player& player = PlayerAtHome();
    player.SetLevel(30);
    UseLooseBundles(SourceFolder("data/bundles"));
    ScreenAtHome();
    SiegeMgr& siege = SiegeMgr::Instance();
    siege.UpdateInfo(City(player));

    const auto [records] = Fastest([&] {
        siege.Changed();
        Use(siege.GetOwnDefense().Power());
    });
    Show("guards in it", siege.GetOwnDefense().fortresseDefenses.back().heroes.size() * kBuildings, "",
         AtLeast(kBuildings * kGuards));
    Show("the own records", records * 1e3, "ms", AtMost(0.05));

    Show("the map opens, with its buildings and guards", Entering(GAMEMODE_SIEGE, "Siege", siege), "ms", AtMost(50));
    Show("buildings on it", Object::FindAll<SiegeTowerNode>().size(), "", AtLeast(kBuildings));

    // The player's data changes often, but the records are created only once in a frame.
    const auto [quiet, busy] = Fastest(&Frame, [&] {
        for (int i = 0; i < 100; ++i) Player::OnPlayerDataChanged(player);
        Frame();
    });
    Show("a frame in which everything has changed a hundred times", (busy - quiet) * 1e3, "ms", AtMost(0.05));
    return Verdict();
}
