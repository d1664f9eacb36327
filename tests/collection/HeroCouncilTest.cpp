#include "collection/awakening/HeroCouncilScreen.h"
#include "core/Nodes.h"
#include "modes/city/BuildingBehavior.h"
#include "player/PlayerMgr.h"
#include "support/GameTest.h"
#include "support/PlayerTest.h"
#include "tests/collection/Practised.h"
#include "ui/GameUI.h"

#include <gmock/gmock.h>

namespace kelmor
{

namespace
{

using namespace proto;
using testing::ElementsAre;

// ---- the order

UIHeroCouncilInfo Own(const char* id, int power, int stars = 1, int rank = 1)
{
    UIHeroCouncilInfo hero;
    hero.id = id;
    hero.heroState = HERO_STATE_READY;
    hero.power = power;
    hero.starRating = stars;
    hero.colorRank = rank;
    return hero;
}
UIHeroCouncilInfo Other(const char* id, int stones, bool canBeSummoned = false)
{
    UIHeroCouncilInfo hero;
    hero.id = id;
    hero.stoneCurrent = stones;
    hero.CanBeSummoned = canBeSummoned;
    return hero;
}

TEST(HeroCouncilOrder, WhoeverCanBeCalledIsFirstOnlyByPower)
{
    const std::vector<UIHeroCouncilInfo> heroes{Other("few", 3),           Own("weak", 100, 2, 5), Own("B", 300, 1, 4),
                                                Other("called", 10, true), Own("a", 300, 1, 4),    Other("many", 7)};
    const auto ids = [&](const char* sortMethod) {
        std::vector<std::string> shown;
        for (const auto& hero :
             Ordered(heroes, *std::ranges::find(HeroSorters(), sortMethod, &UIHeroCouncilSorter::sortMethod)))
            shown.push_back(hero.id);
        return shown;
    };
    EXPECT_THAT(ids("Level Descending"), ElementsAre("called", "a", "B", "weak", "many", "few"));
    EXPECT_THAT(ids("Level Ascending"), ElementsAre("called", "weak", "a", "B", "many", "few"));
    EXPECT_THAT(ids("Quality Descending"), ElementsAre("weak", "a", "B", "called", "many", "few"));
    EXPECT_THAT(ids("Stars Ascending"), ElementsAre("a", "B", "weak", "called", "many", "few"));
}

TEST_F(PlayerTest, TheListTellsWhatIsNearestToAnAwakening)
{
    Configure({{"HeroAwakeningRank", "2"}, {"HeroAwakeningStar", "1"}});
    MemHero harl = NewHero("HC001", 1);
    const auto state = [&] {
        Load({.heroInfo = {{.heroInfo = harl}},
              .items = {{.name = "Shard_HC001_FLAME", .number = 3}, {.name = "Shard_HC001_ICE", .number = 7}}});
        return PlayerCouncilSnapshot::GetUnlockedHeroes().front();
    };
    EXPECT_EQ(state().awakenState, UIHeroAwakenState::HasShard);
    EXPECT_FALSE(state().canAwaken); // the rank is too low
    harl.colorRank = 2;
    EXPECT_TRUE(state().canAwaken);
    EXPECT_EQ(state().awakenState, UIHeroAwakenState::HasShard);
    EXPECT_EQ(state().awakens, "ICE");
    EXPECT_EQ(state().awakeningType, "") << "nothing is awakened yet";
    EXPECT_EQ(state().shardCount, 7);
    harl.awakening.Make().awakenings = {"ICE"};
    EXPECT_EQ(state().awakens, "FLAME"); // the hero's other awakening
    harl.awakening.Make().awakenings = {"ICE", "FLAME"};
    EXPECT_EQ(state().awakenState, UIHeroAwakenState::Ability);
    Me().ModItem("Scroll_HC001_FLAME", 1);
    EXPECT_EQ(PlayerCouncilSnapshot::GetUnlockedHeroes().front().awakenState, UIHeroAwakenState::Ability);
}

// ---- the screen

struct HeroCouncilTest : GameTest
{
    void Open(const std::vector<GameThingInfo>& things)
    {
        server.With("player", [&](practice::Player& player) { player.Give(things); });
        ASSERT_TRUE(EnterCity());
        ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
        ASSERT_TRUE(Reach("Hero"));
        ASSERT_TRUE(Press("btnList"));
        ASSERT_TRUE(Reach("HeroCouncil"));
        screen = Object::Find("screen_herocouncil")->Get<GameScreenHeroCouncil>();
        Run(0.5);
    }
    std::vector<std::string> Shown() const
    {
        std::vector<std::string> ids;
        for (const UIHeroCouncilInfo& hero : screen->gridItems->Records()) ids.push_back(hero.id);
        return ids;
    }
    Ref<GameScreenHeroCouncil> screen;
};

TEST_F(HeroCouncilTest, AHeroIsCalledAndStandsAmongTheOthersThen)
{
    Open({Items("Stone_HC012", 10), Items("Stone_HC005", 4)});
    EXPECT_EQ(Shown().front(), "HC012"); // can be called
    EXPECT_EQ(Shown()[4], "HC005");      // after the three available heroes: one with some stones
    ASSERT_TRUE(Press("HeroTempleUnlock_HC012"));
    Run(0.5);
    EXPECT_TRUE(GameUI::IsDialogOpened("HeroSummoned"));
    EXPECT_EQ(Shown().front(), "HC012");
    Run(1);
    EXPECT_NE(Shown().front(), "HC012");
    EXPECT_EQ(screen->gridItems->Records()[3].heroState, HERO_STATE_READY);
    EXPECT_EQ(server.Count(MSG_HERO_SUMMON_REQ), 1);
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->ItemCount("Stone_HC012"), 0);
}

TEST_F(HeroCouncilTest, WhoeverCanBeCalledIsSeenFirst)
{
    ASSERT_TRUE(EnterCity());
    EXPECT_EQ(HeroSnapshot::Instance().Focused(), "HC001");
    PlayerMgr::GetLocalPlayer()->UpdateItem("Stone_HC012", 9);
    EXPECT_EQ(HeroSnapshot::Instance().Focused(), "HC001");
    HeroSnapshot::Instance().SetHeroes({"HC001", "HC012"}); // the page was opened from a sorted list
    PlayerMgr::GetLocalPlayer()->UpdateItem("Stone_HC012", 10);
    EXPECT_EQ(HeroSnapshot::Instance().Focused(), "HC012");
    ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
    ASSERT_TRUE(Reach("Hero"));
    EXPECT_EQ(HeroSnapshot::Instance().Focused(), "HC012");
}

TEST_F(HeroCouncilTest, TheListsOrderIsTheHeroScreens)
{
    Open({Items("Stone_HC005", 4)});
    ASSERT_TRUE(Press("buttonToggleSort"));
    Run(0.3);
    screen->sortPanel->filters->Cell(3)->Tell(OnClick_); // archers
    screen->sortPanel->sorters->Cell(1)->Tell(OnClick_); // the weakest first
    Run(0.3);
    EXPECT_EQ(screen->sortPanel->sorters->Cell(1)->Role(), ButtonRole::Chosen);
    EXPECT_EQ(screen->sortPanel->sorters->Cell(0)->Role(), ButtonRole::Usual);
    screen->sortPanel->Hide();
    for (const UIHeroCouncilInfo& hero : screen->gridItems->Records()) EXPECT_EQ(hero.unitType, ARCHER);
    const std::vector<std::string> shown = Shown();
    screen->gridItems->Cell(2)->Tell(OnClick_); // an unknown hero
    ASSERT_TRUE(Wait("who he could be", [] { return GameUI::IsDialogOpened("HeroPreview"); }));
    GameUI::CloseDialog("HeroPreview");
    Run(0.5);
    screen->gridItems->Cell(1)->Tell(OnClick_);
    ASSERT_TRUE(Reach("Hero"));
    HeroSnapshot& heroes = HeroSnapshot::Instance();
    EXPECT_EQ(heroes.Focused(), shown[1]);
    heroes.Step(1);
    EXPECT_EQ(heroes.Focused(), shown[0]); // of the others nothing is known
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
    ASSERT_TRUE(Reach("Hero"));
    EXPECT_EQ(heroes.GetAllHeroInfo().size(), 4u); // all again
}

TEST_F(HeroCouncilTest, WhoeverLeftFromTheListComesBackToIt)
{
    Open({});
    ASSERT_TRUE(SwitchTo(ContextNodeType::Manor));
    ASSERT_TRUE(Reach("Manor"));
    Run(0.5);
    BuildingBehavior::Instance().OpenBuildingScreen(BUILDING_HEROTEMPLE, "", true);
    ASSERT_TRUE(Reach("HeroCouncil"));
    ASSERT_TRUE(Press("buttonReturn")); // back to the last selected hero
    ASSERT_TRUE(Reach("Hero"));
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Manor"));
}

TEST_F(HeroCouncilTest, WhoHasMoreThanATeamFindsAllOfThemInTheTemple)
{
    server.With("player", [](practice::Player& player) {
        for (const char* hero : {"HC004", "HC005", "HC006"}) player.Give({{.thing = GameHero, .count = 1, .key = hero}});
    });
    ASSERT_TRUE(EnterCity());
    BuildingBehavior::Instance().OpenBuildingScreen(BUILDING_HEROTEMPLE, "", true);
    ASSERT_TRUE(Reach("HeroCouncil"));
    screen = Object::Find("screen_herocouncil")->Get<GameScreenHeroCouncil>();
    for (int who = 1; const char* back : {"btnList", "buttonReturn"}) { // both lead to the others
        Run(0.5);
        const std::string id = Shown()[static_cast<std::size_t>(who)];
        screen->gridItems->Cell(who++)->Tell(OnClick_);
        ASSERT_TRUE(Reach("Hero"));
        EXPECT_EQ(HeroSnapshot::Instance().Focused(), id);
        ASSERT_TRUE(Press(back));
        ASSERT_TRUE(Reach("HeroCouncil"));
    }
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Manor"));
}

TEST_F(HeroCouncilTest, ItLeadsBackToAHeroWhomTheFilterHides)
{
    Open({});
    ASSERT_EQ(HeroSnapshot::Instance().Focused(), "HC001"); // on foot
    ASSERT_TRUE(Press("buttonToggleSort"));
    Run(0.3);
    screen->sortPanel->filters->Cell(2)->Tell(OnClick_); // riders
    Run(0.3);
    screen->sortPanel->Hide();
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Hero"));
    EXPECT_EQ(HeroSnapshot::Instance().Focused(), "HC001");
}

} // namespace
} // namespace kelmor
