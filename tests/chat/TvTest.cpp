#include "app/OnlyTap.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CommandRunner.h"
#include "battle/army/Army.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "modes/tv/TVMgr.h"
#include "player/PlayerMgr.h"
#include "proto/player.pb.h"
#include "server/Time.h"
#include "social/chat/UIChatMessage.h"
#include "tests/battle/FieldTest.h"
#include "ui/GameUI.h"
#include "ui/TutorialOverlay.h"

#include <gmock/gmock.h>

namespace kelmor
{
namespace
{

using Phase = TVMgr::Phase;

struct TvTest : FieldTest
{
    TvTest()
    {
        practice::s_saidTime = 1'800'000'000;
        server.With("player", [](practice::Player& me) {
            me.Change<proto::MSG_PLAYER_DATA_RSP>().level = 9;
            me.Change<proto::MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = "C3_E5_Normal", .score = 90});
        });
    }

    testing::AssertionResult Watch()
    {
        if (const auto done = TakeSteps({{"Tv", "ScreenTV"}}); !done) return done;
        return Come(Phase::MatchIntro);
    }
    testing::AssertionResult Come(Phase phase, double seconds = 300)
    {
        return Wait("the next phase", [=] { return TVMgr::Instance().Now() == phase; }, seconds);
    }
    testing::AssertionResult Leave()
    {
        const auto isFree = [] { // behind a result the next armies come at once
            const TVMgr& tv = TVMgr::Instance();
            return !tv.IsLoading() && (tv.Now() != Phase::Results || Battle::Current().id != tv.Match()->BattleId());
        };
        if (const auto done = Wait("the way out", isFree, 60); !done) return done;
        return TakeSteps({{"TvClose"}, {"Yes", "Manor"}});
    }
    static auto HitPoints()
    {
        std::map<std::pair<int, std::string>, int> left;
        for (const Army* army : CombatObjMgr::GetAllArmies())
            left[{army->ICO_Team, std::string(army->ICO_HeroId())}] = army->Health();
        return left;
    }
};

TEST_F(TvTest, WhoComesLateSeesTheSameFightEndTheSameWay)
{
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(Watch());
    TVMgr& tv = TVMgr::Instance();
    ASSERT_TRUE(tv.Match());
    const std::int64_t battle = tv.Match()->BattleId();
    EXPECT_EQ(tv.Match()->PlayerInfo.name, "Ysolde");
    EXPECT_FALSE(tv.Match()->NextPlayer.empty());
    ASSERT_TRUE(Come(Phase::Playing));
    EXPECT_EQ(GameModes::Current(), proto::GAMEMODE_TV);
    Run(1);
    ASSERT_TRUE(Type("input", "Well done!"));
    ASSERT_TRUE(Press("buttonSend"));
    Run(1);
    const auto lines = Object::FindAll<UIChatMessage>();
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_EQ(lines[0]->labelMsg->GetText(), "Well done!");
    ASSERT_TRUE(Press("TvHeart"));
    tv.GiveHeart();
    Run(2);
    EXPECT_EQ(server.Count(proto::MSG_LIKE_PLAYER_REQ), 1);
    const int gems = PlayerMgr::GetLocalPlayer()->GemCurrency();
    ASSERT_TRUE(Wait("the gem", [&] { return tv.OffersGem(); }, 60));
    ASSERT_TRUE(Press("TvGem"));
    ASSERT_TRUE(Wait("its arrival", [&] { return PlayerMgr::GetLocalPlayer()->GemCurrency() == gems + 1; }));
    ASSERT_TRUE(Come(Phase::Results));
    const auto end = HitPoints();
    EXPECT_FALSE(end.empty());
    ASSERT_TRUE(Leave());
    EXPECT_EQ(GameModes::Current(), proto::GAMEMODE_MANOR);

    practice::s_saidTime += 40;
    ASSERT_TRUE(Watch());
    EXPECT_EQ(tv.Match()->BattleId(), battle);
    ASSERT_TRUE(Come(Phase::Syncing));
    ASSERT_TRUE(Wait("the hurry", [] { return Clock::TimeScale() > 5; }));
    ASSERT_TRUE(Come(Phase::Playing));
    EXPECT_EQ(Clock::TimeScale(), 1);
    ASSERT_TRUE(Come(Phase::Results));
    EXPECT_TRUE(tv.Match()->rewardCode.empty()) << "one for each fight";
    EXPECT_EQ(HitPoints(), end);
    ASSERT_TRUE(Leave());

    // The next one loads while the result is read.
    ASSERT_TRUE(Watch());
    ASSERT_TRUE(Come(Phase::Results));
    ASSERT_TRUE(Wait("the next armies", [&] { return Battle::Current().id != battle && !tv.IsLoading(); }));
    EXPECT_EQ(tv.Now(), Phase::Results);
    const std::int64_t next = Battle::Current().id;
    practice::s_saidTime += 100;
    ASSERT_TRUE(Come(Phase::MatchIntro));
    EXPECT_EQ(tv.Match()->BattleId(), next);
    EXPECT_EQ(tv.SecondsLeft(), 0) << "nothing has to load";
    ASSERT_TRUE(Come(Phase::Playing));
    EXPECT_FALSE(tv.IsLoading());
    ASSERT_TRUE(Come(Phase::Results));
    EXPECT_GT(CommandRunner::CommandCount(), 0);
    ASSERT_TRUE(Leave());

    // The player leaves while the fight catches up: speed and sound are restored. Two days later there is another fight.
    practice::s_saidTime += 30;
    ASSERT_TRUE(Watch());
    ASSERT_TRUE(Wait("the hurry", [] { return Clock::TimeScale() > 5; }, 300));
    ASSERT_TRUE(Leave());
    EXPECT_EQ(Clock::TimeScale(), 1);
    practice::s_saidTime += 2 * 86'400;
    ASSERT_TRUE(Watch());
    EXPECT_NE(tv.Match()->BattleId(), next);
    EXPECT_EQ(tv.Match()->sequence, 3) << "none was fought meanwhile";
}

TEST_F(TvTest, OnesOwnVictoryIsAlsoAnnouncedBehindTheReport)
{
    ASSERT_TRUE(EnterField());
    Lessons::SetDone("TutorialComplete", true);
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen().find("Report") != std::string::npos; }, 160));
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Wait("the announcement", [] { return GameUI::IsDialogOpened("StreamerPerspective"); }, 30));
    EXPECT_EQ(GameUI::CurrentScreen(), "Campaign");
}

TEST_F(TvTest, OnesOwnVictoryIsAnnouncedAndShown)
{
    ASSERT_TRUE(EnterField());
    Lessons::SetDone("TutorialComplete", true);
    ASSERT_TRUE(Press("Begin"));
    const auto isTold = [] {
        const bool isOpen = GameUI::IsDialogOpened("StreamerPerspective");
        if (!isOpen && GameUI::IsAnyDialogOpened()) TapOnlyButton();
        return isOpen;
    };
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen().find("Report") != std::string::npos; }, 160));
    TutorialOverlay::Current().ShowText({.content = "LESSON/WELCOME"});
    ASSERT_TRUE(TutorialOverlay::IsSpeaking());
    EXPECT_FALSE(Wait("the announcement", isTold, 20)) << "it would open behind the words";
    TutorialOverlay::Current().HideText();
    ASSERT_TRUE(Wait("the announcement", isTold, 20));
    ASSERT_TRUE(Press("btnOkay"));
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Reach("Campaign"));
    SwitchOut(ContextNodeType::Manor);
    ASSERT_TRUE(Reach("Manor"));
    practice::s_saidTime += 130;
    ASSERT_TRUE(Watch());
    ASSERT_TRUE(Come(Phase::Playing));
    ASSERT_TRUE(Press("TvChannel"));
    ASSERT_TRUE(Press("Yes"));
    ASSERT_TRUE(Wait("the other channel", [] { return TVMgr::Instance().CurrentChannel().Id == 2; }));
    ASSERT_TRUE(Come(Phase::MatchIntro));
    EXPECT_EQ(TVMgr::Instance().Match()->PlayerInfo.name, "Ansa");
    EXPECT_FALSE(TVMgr::Instance().Match()->CampaignName.empty());
    ASSERT_TRUE(Come(Phase::Results));
    Run(0.7); // the card appears
    ASSERT_TRUE(Press("TvStats"));
    ASSERT_TRUE(Wait("the statistics", [] { return GameUI::IsAnyDialogOpened(); }));
    GameUI::CloseDialog(GameUI::GetCurDialogName());

    // It is shown until there is another one. Each time brings a gem.
    const std::int64_t battle = TVMgr::Instance().Match()->BattleId();
    for (int showing = 0; showing < 2; ++showing) {
        practice::s_saidTime += 130;
        ASSERT_TRUE(Come(Phase::Playing));
        ASSERT_TRUE(Wait("the gem", [] { return TVMgr::Instance().OffersGem(); }, 60));
        EXPECT_EQ(TVMgr::Instance().Match()->BattleId(), battle);
        TVMgr::Instance().TakeGem();
    }
}

} // namespace
} // namespace kelmor
