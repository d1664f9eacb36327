#include "core/ChatLinks.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "engine/Screen.h"
#include "engine/ui/UIFlaws.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/MapNews.h"
#include "player/PlayerMgr.h"
#include "social/Rankings.h"
#include "support/GameTest.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"

// Announcement of a mode, the way to it, and its ranking.
namespace kelmor
{
namespace
{

class WhatIsOnTest : public GameTest
{
protected:
    WhatIsOnTest()
    {
        s_end = {};
        s_opened.clear();
        s_ended = s_asked = 0;
    }
    ~WhatIsOnTest() override { Entrances::Of("Boss") = Entrances::Of("Sale") = {}; }

    static inline Deadline s_end;
    static inline Event<> s_changed;
    static inline std::string s_opened;
    static inline int s_ended, s_asked;
};

TEST_F(WhatIsOnTest, ItStandsInTheHudUntilItsTimeIsUp)
{
    Entrances::Of("Boss") = {.until = [] { return s_end; },
                             .open = [](const std::string& which) { s_opened = which; },
                             .onUpdate = []() -> Event<>& { return s_changed; },
                             .ended = [] { ++s_ended; },
                             .icon = [] { return std::string("icon_flag"); },
                             .caption = "COMBAT/DUNGEON",
                             .notice = "BossWaits",
                             .look = 4};
    Notices().Add("BossWaits", [] { return s_opened.empty(); });
    ASSERT_TRUE(EnterCity());
    EXPECT_FALSE(CanPress("Boss"));
    s_end = Deadline::After(600); // the event begins
    s_changed();
    Run(0.5);
    EXPECT_TRUE(Notices::Has("BossWaits")) << "his button has a red point";
    ASSERT_TRUE(Press("Boss"));
    Run(2);
    EXPECT_EQ(s_opened, "Boss");
    const Entrance* onGround = Entrances::First({"Sale", "Boss"});
    ASSERT_TRUE(onGround);
    EXPECT_EQ(onGround->look, 4);
    Run(600);
    EXPECT_FALSE(CanPress("Boss"));
    EXPECT_EQ(s_ended, 1);
    EXPECT_FALSE(Entrances::First({"Sale", "Boss"}));
}

TEST_F(WhatIsOnTest, WhoeverTapsNewsFromTheRoadIsLedThere)
{
    ASSERT_TRUE(EnterCity());
    TellFromTheRoad({.title = "COMBAT/DUNGEON", .content = "COMBAT/DUNGEON"}, 1,
                    {.title = "COMBAT/DUNGEON", .content = "SETUP/REWARDS"});
    ASSERT_TRUE(Reach("Campaign")); // notice and question are tapped on the way
    EXPECT_EQ(CampaignMgr::Instance().RegionNo(), 1);
}

int s_heard = 0;
bool s_areBossesHidden = false;
const ChatLink boss{"worldboss_end",
                    {.least = 1,
                     .from = ChatSender::Service,
                     .words = [](const ChatLine&) { return Text("COMBAT/WORLDBOSS"); },
                     .arrived = [](const ChatLine& line) { s_heard = line.Number(0); },
                     .stays = [](const ChatLine&) { return 60; },
                     .isHidden = [](const ChatLine&) { return s_areBossesHidden; }}};

TEST_F(WhatIsOnTest, OnlyTheServiceTellsOfTheEndOfABoss)
{
    ChatLine line{.sender = "42", .time = KUtility::NowSecond()};
    EXPECT_FALSE(ChatLink::Read("<worldboss_end:7>", line));
    line.sender.clear();
    EXPECT_FALSE(ChatLink::Read("<worldboss_end>", line));
    EXPECT_FALSE(ChatLink::Read("<nobody_knows:7>", line));
    const ChatLinkRules* rules = ChatLink::Read("<worldboss_end:7>", line);
    ASSERT_TRUE(rules);
    rules->arrived(line);
    EXPECT_EQ(s_heard, 7);
    EXPECT_TRUE(rules->IsShown(line));
    s_areBossesHidden = true;
    EXPECT_FALSE(rules->IsShown(line));
    s_areBossesHidden = false;
    line.time -= 60;
    EXPECT_FALSE(rules->IsShown(line));
}

TEST_F(WhatIsOnTest, ABoardAsksForEachTabOnceAndItsRowsCanAct)
{
    ASSERT_TRUE(EnterCity());
    AddRankingBoard({.dialog = "PvpRankingRol",
                     .title = "RANKING/TIER",
                     .columns = {"RANKING/TIER"},
                     .tabs = {"ROL/GOBLINS", "ROL/DEFENDLORD"},
                     .ask =
                         [](int) {
                             ++s_asked;
                             return Outcome<Answer>();
                         },
                     .rows =
                         [](int tab) {
                             return std::vector<RankingLine>{
                                 {.playerId = "7", .place = 1, .values = {std::to_string(tab)}, .act = "COMBAT/PVP"}};
                         },
                     .act = [](const std::string& playerId) { s_opened = playerId; }});
    GameUI::OpenDialog("PvpRankingRol");
    Run(1);
    EXPECT_EQ(s_asked, 1);
    for (const char* tab : {"tab1", "tab0", "tab1"}) ASSERT_TRUE(Press(tab));
    EXPECT_EQ(s_asked, 2);
    ASSERT_TRUE(Press("btnAct"));
    EXPECT_EQ(s_opened, "7");
}

TEST_F(WhatIsOnTest, ABoardOfSixLeaguesIsAPlaceAndEndsWithThePlayersOwnLine)
{
    ASSERT_TRUE(EnterCity());
    AddRankingBoard(
        {.dialog = "PvpRanking",
         .title = "RANKING/TIER",
         .columns = {"RANKING/TIER"},
         .tabs = std::vector<Text>(6, "RANKING/TIER"),
         .rows =
             [](int tab) { return std::vector<RankingLine>{{.playerId = "7", .place = 1, .values = {std::to_string(tab)}}}; },
         .own =
             [](int tab) {
                 return tab == 5 ? RankingLine{PlayerMgr::GetLocalPlayer()->UserId(), 4711, {"12"}} : RankingLine();
             },
         .firstTab = [] { return 5; },
         .place = ContextNodeType::PvpRanking});
    Screens().Add<GameScreenRanking>("PvpRanking", {.prefab = "Game/screen_ranking"});
    Nodes().Add(ContextNodeType::PvpRanking, {});
    ASSERT_TRUE(ShowRanking("PvpRanking"));
    ASSERT_TRUE(Reach("PvpRanking"));
    Run(0.5);
    const auto& list = *Object::FindAll<UIRankingList>().front();
    EXPECT_EQ(list.own->rankValue->GetText(), "4,711");
    EXPECT_TRUE(list.own->IsActive());
    EXPECT_EQ(FindFlaws(), std::vector<std::string>());
    ASSERT_TRUE(Press("tab0"));
    Run(0.5);
    EXPECT_FALSE(list.own->IsActive()) << "he isn't in this league";
    ASSERT_TRUE(Press("PowerRankClose"));
    EXPECT_TRUE(Reach("Manor"));
}

TEST_F(WhatIsOnTest, EachModeHasItsStore)
{
    ASSERT_TRUE(EnterCity());
    for (const auto& [store, title] : {std::pair{"BattleStore", "The Arena's Store"},
                                       {"SiegeStore", "The Hill Store"},
                                       {"AutoChessStore", "The Chess Store"}}) {
        ASSERT_TRUE(SwitchIn(ContextNodeType::Store, {key::Store = std::string(store)}));
        ASSERT_TRUE(Reach("Store"));
        EXPECT_TRUE(Wait(title, [title] {
            return std::ranges::any_of(Object::FindAll<UILabel>(), [title](const UILabel* label) {
                return label->IsActive() && label->GetText() == title;
            });
        }));
        Run(1);
        if (const char* folder = std::getenv("KELMOR_PICTURES")) Screen::Save(std::string(folder) + "/" + store + ".png");
        SwitchOut();
        ASSERT_TRUE(Reach("Manor"));
    }
}

} // namespace
} // namespace kelmor
