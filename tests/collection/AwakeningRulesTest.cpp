#include "collection/awakening/AwakeningMgr.h"
#include "collection/awakening/AwakeningPanel.h"
#include "collection/heroes/HeroMgr.h"
#include "support/MoreSheets.h"
#include "support/PlayerTest.h"
#include "tests/collection/Practised.h"

namespace kelmor
{
namespace
{

struct AwakeningTest : PlayerTest
{
    static void Own(int rank, int star, std::vector<std::string> awakenings = {})
    {
        MemHero harl = NewHero("HC001", star);
        harl.colorRank = rank;
        if (!awakenings.empty()) harl.awakening = AwakeningData{.awakenings = std::move(awakenings)};
        Me().Get<HeroMgr>().Load({{.heroInfo = harl}});
    }
    static std::string Pages()
    {
        std::string pages;
        for (const UIAwakeningPageInfo& page : AwakeningPagesOf("HC001"))
            pages += fmt::format("{}{}:{} ", "SPA"[static_cast<int>(page.kind)], page.type, page.count);
        return pages;
    }
};

TEST_F(AwakeningTest, RankAndStarsOpenIt)
{
    Me().UpdateItem("Shard_HC001_FLAME", 10);
    for (const auto& [rank, star, can] : {std::tuple{10, 4, true}, {9, 5, false}, {12, 3, false}}) {
        Own(rank, star);
        EXPECT_EQ(AwakeningMgr::CanAwakening("HC001", false), can) << rank << " " << star;
    }
    Own(10, 4);
    Me().RemoveItem("Shard_HC001_FLAME");
    EXPECT_FALSE(AwakeningMgr::CanAwakening("HC001", false));
    EXPECT_TRUE(AwakeningMgr::CanAwakening("HC001", true));
    Configure({{"ShowAwakenWhenNoScroll", "false"}});
    EXPECT_FALSE(AwakeningMgr::CanAwakening("HC001", true));
    EXPECT_FALSE(AwakeningMgr::CanAwakening("HC002", true)) << "nobody has her";
}

TEST_F(AwakeningTest, ScrollsComeFirstThenShardsThenWhatHeHas)
{
    Own(10, 4);
    Me().UpdateItem("Shard_HC001_ICE", 4);
    EXPECT_EQ(Pages(), "PICE:4 PFLAME:0 ");
    Me().UpdateItem("Scroll_HC001_FLAME", 1);
    EXPECT_EQ(Pages(), "SFLAME:0 PICE:4 ");
    Own(10, 4, {"FLAME"});
    EXPECT_EQ(Pages(), "PICE:4 AFLAME:0 ");
    Configure({{"ShowAwakenWhenNoScroll", "false"}});
    Me().RemoveItem("Shard_HC001_ICE");
    EXPECT_EQ(Pages(), "AFLAME:0 ");
}

TEST_F(AwakeningTest, TypesNobodyKnowsAreNeverTheBest)
{
    EXPECT_EQ(GetBestAwakeningType({"FLAME", "Lost", "ICE"}), "ICE");
    EXPECT_EQ(GetBestAwakeningType({"Lost", "Gone"}), "");
    MoreSheets::Use({{"AwakeningInfo", ",AwakeningType,Priority,AwakenHeroFrameColor\nAwakeningInfo,A,2,FF0000\n"
                                       "AwakeningInfo,B,2,#FF000080\nOther,C,9,\n"}});
    EXPECT_EQ(GetBestAwakeningType({"B", "A", "C"}), "B") << "equals: who stands first; other tabs don't count";
    EXPECT_EQ(GetAwakeningInfo("A")->heroFrameColor, Color(1, 0, 0, 1));
    EXPECT_FLOAT_EQ(GetAwakeningInfo("B")->heroFrameColor.a, 128 / 255.0f);
}

TEST_F(AwakeningTest, EachTryCostsMoreUntilTheLastPriceStays)
{
    const ResAwakeningTrial* place = GetAwakeningTrialRes("Flame");
    ASSERT_TRUE(place);
    std::vector<int> costs;
    for (const int tries : {0, 1, 2, 3, 9}) costs.push_back(place->GetFoodCost(tries));
    EXPECT_THAT(costs, ElementsAre(10, 20, 30, 30, 30));
    EXPECT_EQ(ResAwakeningTrial().GetFoodCost(2), 0);
}

TEST_F(AwakeningTest, ATrialLastsSevenDaysAndShowsWhatIsBroken)
{
    Own(10, 4);
    const auto hear = [](int ago) {
        Hear<MSG_HERO_AWAKENING_UPDATE_RSP>({.trials = {{.awakeningId = "HC001_FLAME",
                                                         .startTime = KUtility::NowSecond() - ago,
                                                         .casualities = {{.heroId = "Smith", .casualty = 30}}}}});
    };
    hear(168 * 3600);
    EXPECT_FALSE(AwakeningMgr::IsInAwakeningTrialProgress("HC001"));
    hear(168 * 3600 - 60);
    EXPECT_TRUE(AwakeningMgr::IsInAwakeningTrialProgress("HC001"));
    const AwakeningTrial& trial = *AwakeningMgr::GetAwakeningTrial("HC001");
    const auto usual = std::exchange(AwakeningMgr::s_bossHealth, [](std::string_view) { return 120; });
    EXPECT_FLOAT_EQ(AwakeningMgr::GetAwakeningProgress(trial), 0.25f);
    AwakeningMgr::s_bossHealth = [](std::string_view) { return 0; };
    EXPECT_EQ(AwakeningMgr::GetAwakeningProgress(trial), 0) << "nobody there has any health";
    AwakeningMgr::s_bossHealth = usual;
}

struct AwakeningServerTest : PractisedTest
{
    ErrorCode Ask(const Outcome<Answer>& question)
    {
        EXPECT_TRUE(Wait("an answer", [&] { return question.IsDone(); }));
        return question.Get().error;
    }
};

TEST_F(AwakeningServerTest, OnlyAScrollBeginsATrialAndOnlyOneAtATime)
{
    EXPECT_EQ(Ask(AwakeningMgr::AwakeningShardUnlockReq("HC001", "ICE")), SHARD_UNLOCK_NOT_ENOUGH);
    EXPECT_EQ(Ask(AwakeningMgr::TriggerAwakening("HC001_FLAME")), AWAKENING_NOT_ENOUGH_SCROLL);
    EXPECT_EQ(Ask(AwakeningMgr::AwakeningShardUnlockReq("HC001", "FLAME")), NONE);
    EXPECT_EQ(Me().ItemCount("Shard_HC001_FLAME"), 0);
    EXPECT_EQ(AwakeningMgr::GetBestScroll("HC001"), "Scroll_HC001_FLAME");
    EXPECT_EQ(Ask(AwakeningMgr::TriggerAwakening("HC001_FLAME")), NONE);
    EXPECT_FALSE(AwakeningMgr::HasAwakeningScroll("HC001"));
    EXPECT_TRUE(AwakeningMgr::IsInAwakeningTrialProgress("HC001"));
    EXPECT_EQ(Ask(AwakeningMgr::TriggerAwakening("HC001_ICE")), AWAKENING_ALREADY_STARTED);
    EXPECT_EQ(Ask(AwakeningMgr::TriggerAwakening("HC012_ICE")), AWAKENING_TO_HERO_ALREADY_EXIST);
}

TEST_F(AwakeningServerTest, AHeroShowsTheOneThatIsChosen)
{
    server.With("practice", [](practice::Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().heroInfo.at(0).heroInfo.Make().awakening =
            AwakeningData{.awakenings = {"FLAME", "ICE"}, .selected = "ICE"};
    });
    LogIn("practice");
    const auto selected = [] { return SelectedAwakening(Me().Get<HeroMgr>().Find("HC001")->info); };
    ASSERT_EQ(selected(), "ICE");
    AwakeningMgr::AwakeningSelectReq("HC001", "ICE");  // has it
    AwakeningMgr::AwakeningSelectReq("HC001", "Lost"); // there is no such one
    AwakeningMgr::AwakeningSelectReq("HC001", "FLAME");
    ASSERT_TRUE(Wait("the other one", [&] { return selected() == "FLAME"; }));
    EXPECT_EQ(server.Count(MSG_HERO_AWAKENING_SELECT_REQ), 1);
}

} // namespace
} // namespace kelmor
