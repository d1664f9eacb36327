#include "SourceFolder.h"
#include "support/Bench.h"

#include "collection/heroes/HeroMgr.h"
#include "config/Configurations.h"
#include "config/SheetSource.h"

using namespace kelmor;

// The power of two hundred heroes is asked many times a second; what hasn't changed isn't worked out again.
int main()
{
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Configuration().LoadGameConfig();
    Player player("me");
    HeroMgr& heroes = player.Get<HeroMgr>();
    std::vector<proto::MsgHeroInfo> all;
    for (int i = 0; i < 200; ++i) all.push_back({.heroInfo = NewHero(HeroMgr::MakeHeroId("HC001", "", std::to_string(i)), 1)});
    heroes.Load(std::move(all));

    const Hero one = *heroes.All().front();
    const auto [unchanged, changed] = Fastest([&] { Use(heroes.GetTotalMaxPower()); },
                                              [&] {
                                                  heroes.UpdateHero(one);
                                                  Use(heroes.GetTotalMaxPower());
                                              });
    Show("power of 200 heroes", unchanged * 1e3, "ms", AtMost(0.02));
    Show("the same after one got better", changed * 1e3, "ms", AtMost(0.02));
    SetSheetSource(nullptr);
    return Verdict();
}
