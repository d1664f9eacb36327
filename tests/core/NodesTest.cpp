#include "TestWorlds.h"
#include "core/NodeTable.h"
#include "engine/Random.h"

#include <gmock/gmock.h>

namespace kelmor
{
namespace
{
using namespace proto;
using enum ContextNodeType;
using testing::ElementsAre;
using testing::HasSubstr;

class NodesTest : public EngineTest
{
protected:
    NodesTest()
    {
        AddTestWorlds();
        GameModes::Instance().Open();
        EXPECT_TRUE(SwitchIn(Manor));
        Arrive();
        Story();
        log.clear();
    }
    ~NodesTest() override
    {
        for (const ContextNodeType kind : m_handedOver) Nodes().Add(kind, {});
    }
    void Arrive()
    {
        Frame();
        EXPECT_TRUE(Wait("the world", [] { return LevelMgr::Instance().IsFinished(); }));
        Run(0.2);
    }
    void HandOver(ContextNodeType kind, Handover handover)
    {
        Nodes().Add(kind, std::move(handover));
        m_handedOver.push_back(kind);
    }
    static ContextNodeType Top() { return ClientContext::Instance().GetStackTopType(); }
    // From the top to the bottom, which the walk leaves behind as a new city.
    static std::vector<ContextNodeType> Unwind()
    {
        std::vector<ContextNodeType> way;
        while (ClientContext::Instance().CanSwitchOutOther()) {
            way.push_back(Top());
            SwitchOut(None, {key::Ignore = true});
        }
        way.push_back(Top());
        return way;
    }
    TestHost host;

private:
    std::vector<ContextNodeType> m_handedOver;
};

TEST_F(NodesTest, APlaceIsShownAgainWithWhatItWasEnteredWith)
{
    EXPECT_TRUE(SwitchIn(Mail, {key::Snapshot = With("first"), key::doTrans = false}));
    EXPECT_TRUE(SwitchIn(Quest));
    SwitchOut(Mail, {key::Snapshot = With("second")});
    EXPECT_TRUE(SwitchIn(Quest));
    SwitchOut();
    EXPECT_THAT(Story(), ElementsAre("Mail of first at once", "Quest", "Mail of second", "Quest", "Mail of first at once"));
    EXPECT_THROW(SwitchIn(Mail, {key::BI = "a", key::BI = "b"}), std::invalid_argument);
}

TEST_F(NodesTest, AWayBackHasANameOfItsOwn)
{
    SwitchIn(Mail, {key::Snapshot = With("letters"), key::BI = "in"});
    SwitchIn(Quest);
    host.idle = false;
    SwitchBack("back");
    host.idle = true;
    Run(0.1);
    EXPECT_EQ(host.way, "back");
    SwitchIn(Quest);
    SwitchOut();
    EXPECT_EQ(host.way, "in");
    EXPECT_THAT(Story(), ElementsAre("Mail of letters", "Quest", "Mail of letters", "Quest", "Mail of letters"));
}

TEST_F(NodesTest, ASideTripEndsWhereItBegan)
{
    for (const ContextNodeType target : {None, Manor}) {
        SwitchIn(HeroTempleSelect);
        SwitchIn(CampaignNode, {key::IsThread = true});
        Arrive();
        EXPECT_EQ(host.current, "BattlePveSetup");
        SwitchOut(target);
        Arrive();
        EXPECT_EQ(host.current, "Hero");
        SwitchOut();
        EXPECT_EQ(host.current, "Manor");
    }
}

TEST_F(NodesTest, WhereASideTripBeganIsReachedPastWhatHasClosed)
{
    static bool s_isOpen;
    s_isOpen = true;
    HandOver(Store, {.passby = [] { return s_isOpen ? With("wares") : Passby(); }});
    SwitchIn(HeroTempleSelect);
    SwitchIn(Store, {key::IsThread = true});
    SwitchIn(Quest);
    s_isOpen = false;
    SwitchOut();
    EXPECT_EQ(host.current, "Hero");
    EXPECT_THAT(Unwind(), ElementsAre(HeroTempleSelect, Manor));
}

TEST_F(NodesTest, WhatCantBeEnteredChangesNothing)
{
    host.missing = {"Mail"};
    for (const ContextNodeType kind : {None, ThreadHeader, Mail, ContextNodeType(999)}) {
        EXPECT_FALSE(SwitchIn(kind)) << EnumName(kind);
        EXPECT_FALSE(SwitchTo(kind)) << EnumName(kind);
    }
    EXPECT_EQ(log.front().text, "Context Trigger :None still not setup.");
    host.idle = false;
    EXPECT_FALSE(SwitchIn(Quest));
    EXPECT_FALSE(SwitchTo(Quest));
    host.idle = true;
    HandOver(Store, {.passby = [] { return Passby(); }}); // closed today
    EXPECT_FALSE(SwitchIn(Store));
    EXPECT_THAT(Story(), ElementsAre());
    EXPECT_THAT(Unwind(), ElementsAre(Manor));

    EXPECT_TRUE(SwitchIn(Siege));
    Arrive();
    EXPECT_FALSE(SwitchIn(Campaign)); // no way leads from the siege to the campaign
    EXPECT_EQ(Top(), Siege);
    EXPECT_EQ(GameModes::Current(), GAMEMODE_SIEGE);
}

TEST_F(NodesTest, GoingBackIsNeverLost)
{
    SwitchIn(Mail);
    SwitchIn(Quest);
    host.idle = false;
    SwitchOut();
    SwitchOut();
    Run(0.1);
    EXPECT_EQ(host.current, "Quest");
    host.idle = true;
    Run(0.1);
    EXPECT_EQ(host.current, "Manor"); // where the stack says that the player is
    Story();

    // A place that can't be shown any more, and the bottom itself: the city.
    log.clear();
    SwitchIn(Mail);
    SwitchIn(Quest);
    host.missing = {"Mail"};
    SwitchOut();
    EXPECT_THAT(Unwind(), ElementsAre(Manor));
    SwitchOut();
    EXPECT_THAT(Unwind(), ElementsAre(Manor));
    SwitchOut(Credit);
    EXPECT_THAT(Unwind(), ElementsAre(Manor));
    std::vector<std::string> problems;
    for (const LogEntry& entry : log)
        if (entry.text.starts_with("Context Stack")) problems.push_back(entry.text);
    EXPECT_THAT(problems, ElementsAre("Context Stack empty, in last progress error. @Log:SI:Manor#ST:Manor#",
                                      "Context Stack empty, use out goto in error. @Log:SI:Manor#ST:Manor#"));
}

TEST_F(NodesTest, APlaceThatFailsIsNoneToEnter)
{
    HandOver(Mail, {.passby = []() -> Passby { throw std::runtime_error("no post"); }});
    EXPECT_FALSE(SwitchIn(Mail));
    EXPECT_THAT(Unwind(), ElementsAre(Manor));
    EXPECT_EQ(Count(LogKind::Exception), 1);

    SwitchIn(Siege);
    EXPECT_TRUE(SwitchIn(Mail)) << "that turns out when the siege's world stands";
    Arrive();
    EXPECT_EQ(host.current, "Siege");
    EXPECT_EQ(Top(), Siege);
}

TEST_F(NodesTest, AfterAnyWalkThePlayerIsWhereTheStackSays)
{
    const ContextNodeType places[] = {
        Manor,    Mail,  Quest,         HeroTempleSelect, Campaign, CampaignNode, CampaignEditTeam,
        Crusader, Siege, SiegeEditTeam, AllianceWarMap,   Store};
    HandOver(Store, {.passby = [] { return Random::Whole(0, 2) ? Passby() : With("wares"); }});
    for (int seed = 1; seed <= 500; ++seed) {
        Random::Seed(seed);
        s_askingTime = seed % 2 * 0.05;
        std::string walk;
        for (int step = 0; step < 8; ++step) {
            const ContextNodeType place = places[Random::Whole(0, std::size(places))];
            host.idle = Random::Whole(0, 3) != 0;
            const int way = Random::Whole(0, 5);
            walk += fmt::format("{}{}{} ", way, EnumName(place), host.idle ? "" : "(busy)");
            if (way < 2)
                SwitchIn(place, {key::IsThread = Random::Whole(0, 4) == 0});
            else if (way == 2)
                SwitchTo(place);
            else
                SwitchOut(way == 3 ? None : place);
            for (int frames = Random::Whole(0, 60); frames > 0; --frames) Frame();
        }
        host.idle = true;
        Run(5);
        ASSERT_TRUE(LevelMgr::Instance().IsFinished());
        ASSERT_EQ(host.current, FindNode(Top())->screen) << seed << ": " << walk;
        ASSERT_EQ(ClientContext::Instance().CanSwitchOut(), true);
    }
}

TEST_F(NodesTest, AModeHasItsMainScreen)
{
    const std::pair<GameMode, const char*> cases[] = {{GAMEMODE_MANOR, "Manor"},
                                                      {GAMEMODE_CAMPAIGN, "Campaign"},
                                                      {GAMEMODE_ALLIANCE_WAR, "AllianceWarMap"},
                                                      {GAMEMODE_BATTLE, ""},
                                                      {GAMEMODE_TV, ""},
                                                      {GAMEMODE_NONE, ""},
                                                      {GAMEMODE_CRUSADER, "Crusader"},
                                                      {GAMEMODE_SIEGE, "Siege"}};
    for (const auto& [mode, screen] : cases) EXPECT_EQ(GetModeDefaultScreen(mode), screen);
}

TEST_F(NodesTest, FeaturesHandOverWhatTheirScreensShow)
{
    HandOver(Store, {.passby = [] { return With("wares"); }, .transition = false});
    HandOver(HeroTempleSelect,
             {.passby = [](NodeParameters& given) { return With(given.Get(key::forceToTab) == 2 ? "runes" : "stats"); }});
    HandOver(SiegeSetup, {.open = [] { s_story.push_back("opened by itself"); }});
    HandOver(DefendTestEditTeam, {.screen = "BattlePvpEditTeam"});
    SwitchIn(Store);
    SwitchIn(Store, {key::Snapshot = Passby()}); // none at all
    SwitchIn(HeroTempleSelect, {key::forceToTab = 2});
    SwitchIn(SiegeSetup);
    SwitchIn(DefendTestEditTeam);
    EXPECT_THAT(Story(),
                ElementsAre("Store of wares at once", "Store", "Hero of runes", "opened by itself", "BattlePvpEditTeam"));
}

TEST_F(NodesTest, SomebodyOnTheWayThroughShowsNothing)
{
    SwitchIn(Crusader, {key::IgnoreOnce = true});
    SwitchIn(Quest);
    SwitchOut(None, {key::Ignore = true});
    EXPECT_THAT(Story(), ElementsAre("Quest"));
    SwitchIn(Quest);
    SwitchOut();
    Arrive();
    EXPECT_EQ(host.current, "Crusader");
}

// A defeat's advice leads over the city to the heroes: the way back ends in the city.
TEST_F(NodesTest, WhatWasPassedThroughIsShownOnTheWayBack)
{
    SwitchTo(Mail, {key::Ignore = true});
    SwitchIn(Quest);
    SwitchOut();
    EXPECT_THAT(Story(), ElementsAre("Quest", "Mail"));
}

TEST_F(NodesTest, SomethingUrgentComesBeforeThePlace)
{
    HandOver(Crusader, {.instead = [] { return s_story.emplace_back("a chest").size() > 0; }});
    SwitchIn(Crusader);
    Arrive();
    EXPECT_THAT(Story(), ElementsAre("out of GAMEMODE_MANOR", "into GAMEMODE_CRUSADER", "Loading normal", "a chest"));
}

TEST_F(NodesTest, TheCampaignShowsTheChapterOfThePlace)
{
    const ResCampaignInfo node{7};
    SwitchIn(CampaignNode, {key::EnterCampaign = &node, key::EnterRegion = 2, key::Instant = false});
    Arrive();
    EXPECT_THAT(Story(), ElementsAre("chapter 7 3 at once", "out of GAMEMODE_MANOR", "into GAMEMODE_CAMPAIGN", "Loading normal",
                                     "chapter 7 2", "BattlePveSetup"));
    SwitchIn(CampaignEditTeam, {key::UseCache = true});
    SwitchIn(CampaignRegion, {key::EnterRegion = 3});
    SwitchIn(Campaign);
    EXPECT_THAT(Story(),
                ElementsAre("BattlePveEditTeam", "chapter 3 1 at once", "Campaign", "chapter 0 2 at once", "Campaign"));
}

TEST_F(NodesTest, TheTutorialMendsTheWayOverTheCampaign)
{
    ClientContext& context = ClientContext::Instance();
    context.TutorialCampaignFix(); // no side trip, nothing to mend
    SwitchIn(AllianceMain);
    SwitchIn(CampaignNode, {key::IsThread = true});
    Arrive();
    SwitchIn(CampaignEditTeam);
    CampaignWorld::Instance().region = 4;
    context.TutorialCampaignFix();
    Story();
    SwitchOut(CampaignRegion);
    EXPECT_THAT(Story(), ElementsAre("chapter 4 2 at once", "Campaign"));
    EXPECT_THAT(Unwind(), ElementsAre(CampaignRegion, Campaign, Manor));
}

} // namespace
} // namespace kelmor
