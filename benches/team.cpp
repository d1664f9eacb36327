#include "support/Bench.h"
#include "support/Frames.h"
#include "support/PlayerAtHome.h"

#include "battle/team/GameScreenEditTeam.h"
#include "collection/heroes/HeroMgr.h"
#include "config/SheetSource.h"
#include "ui/GameUI.h"

using namespace kelmor;

// Selecting a team from a hundred heroes. A tap should take much less time than a frame.
int main()
{
    Player& player = PlayerAtHome();
    std::vector<proto::MsgHeroInfo> all;
    for (int i = 0; i < 100; ++i) {
        proto::MemHero hero = NewHero(HeroMgr::MakeHeroId("HC00" + std::to_string(1 + i % 9), "", std::to_string(i)), 1);
        hero.state = proto::HERO_STATE_READY;
        all.push_back({.heroInfo = std::move(hero)});
    }
    player.Get<HeroMgr>().Load(std::move(all));

    UIRoot& root = Object::Make("UI Root").Add<UIRoot>();
    Object::Make("UI").Add<GameUIObjects>().MainUI.push_back(root);
    const auto team = std::make_shared<BattleEditTeamBasicSnapshot>(
        BattlePlan{.mode = proto::BATTLE_MODE_CAMPAIGN, .team = proto::BattleTeam_Campaign});
    GameUI::SwitchScreen("BattlePveEditTeam", false, team);
    LaidOutFrames(60);
    const auto& screen = *Object::Find("screen_editteam")->Get<GameScreenBasicEditTeam>();
    const std::vector<UIBattlePlayerHeroInfo> known = team->GetReserveHeros();
    for (std::size_t i = 1; i < 5; ++i) team->HeroSelected(known[i].id);
    const std::string tapped = known.front().id;
    // The hero joins or leaves the team, and the screen shows it.
    const auto [without, with] = Fastest([] { LaidOutFrames(1); },
                                         [&] {
                                             team->HeroSelected(tapped);
                                             LaidOutFrames(1);
                                         });
    Show("heroes to choose from", static_cast<double>(screen.grideReserveHeros->Records().size()), "", AtLeast(100));
    Show("a tap on one of them", (with - without) * 1e3, "ms", AtMost(1));
    SetSheetSource(nullptr);
    return Verdict();
}
