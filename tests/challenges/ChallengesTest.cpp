#include "modes/challenges/DailyChallenge.h"
#include "modes/challenges/HallOfFame.h"
#include "modes/challenges/MiniBoss.h"
#include "modes/challenges/SpecialChallenge.h"

#include "app/OnlyTap.h"
#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/abilities/EnemyBot.h"
#include "battle/flow/CombatMgr.h"
#include "battle/team/GameScreenEditTeam.h"
#include "config/Configurations.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "core/WorldNotice.h"
#include "engine/Guard.h"
#include "net/Answers.h"
#include "player/PlayerMgr.h"
#include "proto/battle.pb.h"
#include "proto/practice.pb.h"
#include "server/Alliances.h"
#include "server/Challenges.h"
#include "server/Deeds.h"
#include "server/Handler.h"
#include "server/Residents.h"
#include "server/Time.h"
#include "server/World.h"
#include "shop/StoreMgr.h"
#include "support/GameTest.h"
#include "support/TestVoice.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"

// The daily and the special challenge, the mini boss and the hall of fame.
namespace kelmor
{
using namespace proto;

namespace
{
constexpr std::time_t kNoonC = 1'766'534'400 + 86'400 + 43'200; // of a day with a special challenge

TEST(ChallengeRowsTest, ThePurseGrowsWithTheEnemiesAndTiersComeAgain)
{
    const auto counts = [](const std::vector<GameThingInfo>& purse) { return std::pair(purse[0].count, purse[1].count); };
    EXPECT_EQ(counts(ChallengePurse{}.For(300'000)), std::pair(82'158, 57'510));
    EXPECT_EQ(counts(ChallengePurse{.gold = 30, .mana = 10}.For(90'000)), std::pair(7200, 2400));
    const ResSpecialChallenge challenge{.tiers = {"A", "lost", "B", "C"}};
    const auto isKnown = [](const std::string& tier) { return tier != "lost"; };
    std::string order;
    for (int fights = 0; fights < 5; ++fights) order += challenge.TierAfter(fights, isKnown);
    EXPECT_EQ(order, "ABCAB");
    EXPECT_EQ(ResSpecialChallenge{}.TierAfter(3, isKnown), "");

    const struct
    {
        const char *id, *encounter;
        CampaignDifficulty difficulty;
    } cases[] = {{"Ice_Hell", "Ice", CampaignDifficultyHell},
                 {"Ice_Elite_Hell", "Ice_Elite", CampaignDifficultyHell},
                 {"Ice_Hard", "Ice", CampaignDifficultyUnknown},
                 {"Ice", "Ice", CampaignDifficultyUnknown}};
    for (const auto& one : cases) {
        const ChallengePlace place = SplitDailyChallengeCampaignId(one.id);
        EXPECT_EQ(place.encounter, one.encounter);
        EXPECT_EQ(place.difficulty, one.difficulty) << one.id;
    }

    EncounterInfo boss{.IsBoss = true};
    Strengthen(boss, {.level = 10, .color = 2, .star = 1}, 2, {.bossScale = 1.5f, .scaleEnds = 20, .levelFactor = 2});
    EXPECT_EQ(boss.AbilityLevel1, 25);
    EXPECT_EQ(boss.AbilityLevel2, 20);
    EXPECT_EQ(boss.AbilityLevel3, -1);
    EncounterInfo own{.UnitId = "HC001LAL", .AbilityLevel1 = 3, .AbilityLevel2 = 4, .AbilityLevel3 = 5};
    Strengthen(own, {.level = 10, .color = 2, .star = 1}, 2, {.fixedAbilities = true});
    EXPECT_EQ(std::tuple(own.AbilityLevel1, own.AbilityLevel2, own.AbilityLevel3), std::tuple(3, 4, -1));
}

class ChallengesTest : public GameTest
{
protected:
    ~ChallengesTest() override
    {
        if (m_usual) practice::ReplaceHandler(MSG_COMBAT_INIT_REQ, m_usual);
        practice::s_saidTime = 0;
        WallClock::FollowDevice();
    }
    // Opens all challenges.
    void Know(std::function<void(practice::Player&)> more = {})
    {
        server.With("player", [&](practice::Player& me) {
            MsgPlayerDataRsp& data = me.Change<MSG_PLAYER_DATA_RSP>();
            data.level = 20;
            data.resources.resize(std::max<std::size_t>(data.resources.size(), ResEnd));
            data.resources[ResFoodCurrency] = 500;
            for (const char* node : {"C1_E1_Elite", "C1_E2_Elite", "C3_E7_Normal"})
                data.campaignHistory.push_back({.name = node, .score = 90});
            if (more) more(me);
        });
    }
    // Enters the city at this time and opens a challenge there.
    testing::AssertionResult OpenAt(std::time_t time, const std::string& challenge,
                                    std::function<void(practice::Player&)> more = {})
    {
        practice::s_saidTime = time;
        WallClock::Follow(DateTime::FromUnix(time));
        Know(std::move(more));
        if (const auto isThere = EnterCity(); !isThere) return isThere;
        Entrances::Of(challenge).open(challenge);
        return Reach("Screen" + challenge);
    }
    // The next request for a battle, which isn't answered.
    void CatchFight()
    {
        s_asked = {};
        s_requests = 0;
        if (!m_usual) m_usual = *practice::FindHandler(MSG_COMBAT_INIT_REQ);
        practice::ReplaceHandler(MSG_COMBAT_INIT_REQ, [](practice::Player& player, MessageBody& body) {
            s_asked = body.Make(BodyOf<MSG_COMBAT_INIT_REQ>::kField);
            ++s_requests;
            player.Refuse(INCOMPLETE_CONFIG);
        });
    }
    inline static MsgCombatInitReq s_asked;
    inline static int s_requests = 0;
    practice::AnyHandler m_usual;
};

TEST_F(ChallengesTest, WhoHelpsPaysFoodAndGetsHalf)
{
    Know();
    ASSERT_TRUE(EnterCity());
    Configuration().Load("DailyChallengeGoldMultiply2=100\nDailyChallengeManaMultiply=70", "a richer realm");
    std::string perrin;
    int start = 0;
    server.With("player", [&](practice::Player& me) {
        me.World().Everybody();
        practice::Player* who = me.World().FindByName("Perrin");
        perrin = who->Id();
        start = static_cast<int>(practice::DaysOf(*who).Start());
    });
    ASSERT_TRUE(DailyChallengeMgr::Mine());
    // Perrin's enemies are a match for an old hand.
    static DailyChallenge his;
    static MsgDailyChallengeReq asked;
    his = *DailyChallengeMgr::Mine();
    his.power = 300'000;
    const practice::AnyHandler usual = *practice::FindHandler(MSG_DAILY_CHALLENGE_REQ);
    const Guard over = [&] { practice::ReplaceHandler(MSG_DAILY_CHALLENGE_REQ, usual); };
    practice::ReplaceHandler(MSG_DAILY_CHALLENGE_REQ, [](practice::Player& player, MessageBody& body) {
        asked = body.Make(BodyOf<MSG_DAILY_CHALLENGE_REQ>::kField);
        player.Send<MSG_DAILY_CHALLENGE_RSP>({.dailyChallenge = his, .challengeUserId = asked.userId, .helpFoodCost = 20});
    });
    DailyChallengeMgr::OpenDailyChallenge(perrin, std::string(his.challengeId), start);
    Frame();
    EXPECT_TRUE(GameUI::IsDialogOpened("Connecting")) << "at once";
    ASSERT_TRUE(Reach("ScreenDailyChallenge"));
    EXPECT_EQ(asked.userId, perrin);
    EXPECT_EQ(asked.challengeId, his.challengeId);
    EXPECT_EQ(asked.startTime, start);
    EXPECT_FALSE(CanPress("btnWay1")) << "he can't ask for help with somebody else's";
    const auto screen = Object::FindAll<GameScreenCombatSetupBase>().front();
    EXPECT_EQ(screen->labelFoodCost->GetText(), "20");
    std::map<GameThing, int> shown;
    const auto info = screen->GetProvider()->GetCampaignInfo();
    for (const Thing& thing : info->rewards) shown[thing.thing] += thing.count;
    EXPECT_EQ(shown[GameGoldCurrency], 41'079);
    EXPECT_EQ(shown[GameAbilityCurrency], 28'755);

    CatchFight();
    ASSERT_TRUE(Press("BattleSetupConfirm"));
    ASSERT_TRUE(Reach("ScreenDailyChallengeEditTeam"));
    server.Next({.on = "MSG_COMBAT_INIT_REQ", .delay = 2});
    ASSERT_TRUE(Press("EditTeamConfirm"));
    PlayTest::Press("EditTeamConfirm"); // a second tap before the answer
    Run(3);
    EXPECT_EQ(s_requests, 1);
    EXPECT_EQ(s_asked.mode, BATTLE_MODE_DAILY_CHALLENGE);
    EXPECT_EQ(s_asked.dailyChallengePlayerId, perrin);
}

TEST_F(ChallengesTest, WhoAskedForHelpWaitsAndSomebodyTries)
{
    constexpr std::time_t kNoon = 1'766'577'600;
    ASSERT_TRUE(OpenAt(kNoon, "DailyChallenge"));
    DailyChallengeMgr::HelpAsked(); // the chat has taken it
    Send<MSG_DAILY_CHALLENGE_HELP_REQ>();
    Run(1);
    ASSERT_TRUE(Press("BattleSetupConfirm"));
    Run(1);
    EXPECT_EQ(GameUI::CurrentScreen(), "ScreenDailyChallenge") << "somebody is on his way";
    EXPECT_NEAR(DailyChallengeMgr::HelpRests().Remaining(), 600, 5);

    practice::s_saidTime = kNoon + 240;
    std::vector<std::string> letters;
    server.With("player", [&](practice::Player& me) {
        for (const Mail& mail : me.Get<MSG_MAIL_LIST_RSP>().mails)
            if (const std::string title(mail.title); title.starts_with("MAIL/CHALLENGE")) letters.push_back(title);
        EXPECT_EQ(me.World().Get<Dares>(me.Id()).helpAsked, 0);
    });
    ASSERT_EQ(letters, std::vector<std::string>{"MAIL/CHALLENGE_WON"});
    Run(31);
    EXPECT_EQ(DailyChallengeMgr::CurrentState(), DailyChallengeMgr::DailyChallengeState::Done) << "the game hears of it";
    EXPECT_TRUE(Press("Won already"));
    EXPECT_FALSE(CanPress("BattleSetupConfirm"));
}

TEST_F(ChallengesTest, WhoHasFoughtTheMiniBossIsTiredAndABeatenFaceStaysDown)
{
    Know([](practice::Player& me) {
        Dares& dares = me.World().Change<Dares>(me.Id());
        dares.miniBoss = MiniBoss{.miniBossId = "Plate",
                                  .endTime = practice::NowMilliseconds() + 900'000,
                                  .chapter = 1,
                                  .secondMiniBossId = "Hymn",
                                  .thirdMiniBossId = "Ember",
                                  .usedHeroId = {"HC001"}};
        dares.miniBeaten = {true, false, false};
    });
    ASSERT_TRUE(EnterCity());
    EXPECT_EQ(MiniBossMgr::Chapter(), 1);
    MiniBossMgr::OpenMiniBossSetup();
    ASSERT_TRUE(Reach("MiniBossSetup"));
    Run(0.5);
    ASSERT_TRUE(Press("btnNormal"));
    Run(0.5);
    EXPECT_FALSE(CanPress("BattleSetupConfirm"));
    ASSERT_TRUE(Press("btnElite"));
    CatchFight();
    ASSERT_TRUE(Press("BattleSetupConfirm"));
    ASSERT_TRUE(Reach("MiniBossEditTeam"));
    const auto cards = Object::FindAll<GameScreenBasicEditTeam>().front()->GetProvider()->GetReserveHeros();
    ASSERT_FALSE(cards.empty());
    EXPECT_EQ(cards.back().id, "HC001") << "who is barred comes last";
}

TEST_F(ChallengesTest, TheSmallEventsPageFollowsItUntilItsEnd)
{
    practice::s_saidTime = kNoonC + 86'400 - 30; // the first phase of a day A ends
    ASSERT_TRUE(EnterCity());
    Entrances::Of("MiniEvent").open("MiniEvent");
    ASSERT_TRUE(Wait("the event", [] { return GameUI::IsDialogOpened("MiniEvent"); }));
    Run(0.5);
    MiniBossMgr::HandelMiniEventDataRsp({.point = 4321});
    EXPECT_EQ(Object::FindAll<GameDialogMiniEvent>().front()->labelPoints->GetText(),
              Text("MINIBOSS/POINTS", {"4321"}).Shown());
    EXPECT_EQ(MiniBossMgr::Data().currentPhase, 1);
    practice::s_saidTime = practice::s_saidTime + 60;
    ASSERT_TRUE(Wait("the next phase", [] { return MiniBossMgr::Data().currentPhase == 2; }, 60));
    EXPECT_TRUE(GameUI::IsDialogOpened("MiniEvent"));
    practice::s_saidTime = practice::s_saidTime + 43'200;
    FetchPushes();
    EXPECT_TRUE(Wait("its end", [] { return !GameUI::IsDialogOpened("MiniEvent"); }));
}

TEST_F(ChallengesTest, TheSpecialChallengeAndTheSmallEventHaveStores)
{
    practice::s_saidTime = kNoonC;
    Know([](practice::Player& me) {
        me.Give({{.thing = GameItem, .count = 100, .key = "Festival_Lantern"}, {.thing = GameGoldCurrency, .count = 5000}});
        const std::int64_t alliance = practice::AlliancesAround(me).front()->detail->allianceId;
        practice::Seat(practice::ChangeAlliance(me.World(), alliance), me, AlliancePosMember);
    });
    const auto buy = [this] {
        ASSERT_TRUE(Reach("Store"));
        ASSERT_TRUE(Wait("wares", [] { return StoreMgr::Instance().Items().size() == 5; }));
        const UIStoreItemInfo ware = StoreMgr::Instance().Items().front();
        const int before = Me().ItemCount(ware.thing.id);
        StoreMgr::Instance().Buy(ware);
        EXPECT_TRUE(Wait("the ware", [&] { return Me().ItemCount(ware.thing.id) > before; })) << ware.thing.id;
    };
    const auto comeAt = [&](std::time_t time) {
        practice::s_saidTime = time;
        WallClock::Follow(DateTime::FromUnix(time));
        server.With("player", [](practice::Player& me) { me.World().Change<Dares>(me.Id()).miniPoints = 100; });
        return EnterCity();
    };
    ASSERT_TRUE(comeAt(kNoonC));
    Entrances::Of("SpecialChallenge").open("SpecialChallenge");
    ASSERT_TRUE(Reach("ScreenSpecialChallenge"));
    ASSERT_TRUE(Press(Text("SPECIALCHALLENGE/STORE").Shown()));
    buy();
    ASSERT_TRUE(comeAt(kNoonC + 86'400));
    Entrances::Of("MiniEvent").open("MiniEvent");
    for (const auto& [button, dialog] :
         {std::pair("btnTip", "MiniEventHeroDisplay"), std::pair("btnMembers", "MiniEventRank")}) {
        ASSERT_TRUE(Press(button));
        ASSERT_TRUE(Wait("in front of the event", [&] { return GameUI::GetCurDialogName() == dialog && GameUI::IsIdle(); }));
        GameUI::CloseDialog(dialog);
        Run(0.5);
    }
    ASSERT_TRUE(Press(Text("MINIBOSS/ALLIANCE_SHOP_NAME").Shown()));
    buy();
}

TEST_F(ChallengesTest, ASweepMergesEqualRewards)
{
    ASSERT_TRUE(EnterCity());
    SpecialChallengeNetwork swept{.id = "SC1", .leftTime = 600, .normalFightCount = 1};
    swept.raidRewards = {{.thing = GameGoldCurrency, .count = 100},
                         {.thing = GameGoldCurrency, .count = 50},
                         {.thing = GameItem, .count = 1, .key = "Elixir_Small"}};
    EXPECT_EQ(ThingsOf(swept.raidRewards).size(), 2u);
    SpecialChallengeMgr::HandleSpecialChallengeRaidRsp({.challenge = swept});
    ASSERT_TRUE(Wait("what it brought", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    EXPECT_EQ(SpecialChallengeMgr::GetMySpecialChallengeTier()->id, "Bows");
    EXPECT_FALSE(SpecialChallengeMgr::CanRaid());
}

TEST_F(ChallengesTest, ChallengesOpenAtOnceAndRiseWithThePlayer)
{
    practice::s_saidTime = kNoonC;
    WallClock::Follow(DateTime::FromUnix(kNoonC));
    ASSERT_TRUE(EnterCity());
    EXPECT_FALSE(SpecialChallengeMgr::Challenge());
    Know([](practice::Player& me) {
        for (const char* node : {"C1_E1_Elite", "C1_E2_Elite", "C3_E7_Normal"})
            practice::Did(me, {.kind = GAME_EVENT_TYPE_CAMPAIGN, .id = node, .detail = practice::kFirstVictory, .count = 90});
    });
    FetchPushes();
    ASSERT_TRUE(Wait("the special challenge", [] { return SpecialChallengeMgr::Challenge() && DailyChallengeMgr::Mine(); }));
    EXPECT_TRUE(GuinnessChallengeMgr::ShowNotice());
    const int power = DailyChallengeMgr::Mine()->power;
    server.With("player", [](practice::Player& me) {
        me.Change<MSG_PLAYER_DATA_RSP>().level = 30;
        practice::Did(me, {.kind = GAME_EVENT_TYPE_PLAYERLEVEL, .level = 30});
    });
    FetchPushes();
    EXPECT_TRUE(Wait("stronger enemies", [&] { return DailyChallengeMgr::Mine()->power > power; }));
    EXPECT_GE(SpecialChallengeMgr::Challenge()->heros.front().level, 28);
}

TEST_F(ChallengesTest, TwoTapsSweepOneTier)
{
    ASSERT_TRUE(
        OpenAt(kNoonC, "SpecialChallenge", [](practice::Player& me) { me.World().Change<Dares>(me.Id()).specialBest = 12; }));
    Run(1);
    server.Next({.on = "MSG_SPECIAL_CHALLENGE_RAID_REQ", .delay = 1.5});
    ASSERT_TRUE(Press("BattleSetupConfirm"));
    PlayTest::Press("BattleSetupConfirm");
    Run(5);
    EXPECT_EQ(server.Count(MSG_SPECIAL_CHALLENGE_RAID_REQ), 1);
    EXPECT_EQ(SpecialChallengeMgr::GetCurrentTier(), 2);
}

TEST_F(ChallengesTest, TheTeamKnowsThePowerOfTheNextTier)
{
    ASSERT_TRUE(OpenAt(kNoonC, "SpecialChallenge"));
    ASSERT_TRUE(Press("BattleSetupConfirm"));
    ASSERT_TRUE(Wait("the team", [] { return GameUI::CurrentScreen().ends_with("EditTeam") && GameUI::IsIdle(); }));
    const BattleEditTeamBasicSnapshot* team = Object::FindAll<GameScreenBasicEditTeam>().front()->GetProvider();
    const int first = team->enemiesPower;
    EXPECT_GT(first, 0);
    MsgSpecialChallengeRsp won{.challenge = *SpecialChallengeMgr::Challenge()}; // simulates the server's answer
    won.challenge.Make().normalFightCount = 1;
    SpecialChallengeMgr::OnSpecialChallengeRsp(&won);
    EXPECT_NE(team->enemiesPower, first);
    EXPECT_EQ(team->enemiesPower, SpecialChallengeProvider().GetCampaignInfo()->enemiesPower);
}

TEST_F(ChallengesTest, AFreeChallengeIsLeftWithoutAQuestion)
{
    ASSERT_TRUE(OpenAt(kNoonC, "DailyChallenge"));
    for (const char* tap : {"BattleSetupConfirm", "EditTeamConfirm", "Begin"}) {
        ASSERT_TRUE(Wait(tap, [&] { return CanPress(tap); }, 60));
        ASSERT_TRUE(Press(tap));
    }
    ASSERT_TRUE(Wait("the fight", [] { return GameUI::CurrentScreen() == "CombatNew"; }, 60));
    ASSERT_TRUE(Press("CombatPause"));
    ASSERT_TRUE(PlayTest::Press("buttonRetreat")); // no time passes
    EXPECT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport"; }, 30));
}

// The armies are on the field at midnight, but the fight hasn't begun. Nobody is sent away from a fight that still counts.
TEST_F(ChallengesTest, MidnightEndsOnlyWhatItMakesWorthless)
{
    constexpr std::time_t kMidnight = kNoonC + 43'200;
    for (const auto& [challenge, isLost] :
         {std::pair{"DailyChallenge", true}, {"SpecialChallenge", true}, {"MiniBoss", false}}) {
        SCOPED_TRACE(challenge);
        practice::s_saidTime = kMidnight - 60;
        WallClock::Follow(DateTime::FromUnix(practice::s_saidTime));
        Know([](practice::Player& me) {
            Dares& dares = me.World().Change<Dares>(me.Id());
            dares.miniBeaten = {false, false, false};
            dares.miniBoss = MiniBoss{.miniBossId = "Plate", .endTime = kMidnight * 1000, .chapter = 1};
        });
        ASSERT_TRUE(EnterCity());
        if (isLost)
            Entrances::Of(challenge).open(challenge);
        else
            MiniBossMgr::OpenMiniBossSetup();
        for (const char* tap : {"BattleSetupConfirm", "EditTeamConfirm"}) {
            ASSERT_TRUE(Wait(tap, [&] { return CanPress(tap); }, 60));
            ASSERT_TRUE(Press(tap));
        }
        ASSERT_TRUE(Reach("CombatDeploy"));
        const TestVoice voice;
        for (; practice::s_saidTime < kMidnight + 5; ++practice::s_saidTime) Run(1);
        if (isLost) ASSERT_TRUE(Reach("Manor"));
        EXPECT_EQ(GameUI::CurrentScreen() == "CombatDeploy", !isLost);
        EXPECT_EQ(Contains(voice.toasts, "ERROR/DAILY_CHALLENGE_OUT_OF_TIME"), isLost);
    }
}

TEST_F(ChallengesTest, WhoCameFarInADaysChallengeIsPaidAtItsEnd)
{
    constexpr std::time_t kMidnight = kNoonC + 43'200;
    practice::s_saidTime = kNoonC;
    Know([](practice::Player& me) {
        Dares& dares = me.World().Change<Dares>(me.Id());
        dares.specialBegan = static_cast<int>(kNoonC - 43'200);
        dares.miniPoints = 500;
        const int best = practice::SpecialRanking(me.World()).front().tier;
        dares.specialWon = best;
        EXPECT_NE(practice::SpecialRanking(me.World()).front().who, &me) << "it was only swept";
        dares.specialWon = best + 1;
        dares.specialTime = 60;
        EXPECT_EQ(practice::SpecialRanking(me.World()).front().who, &me);
    });
    practice::s_saidTime = kMidnight + 60;
    std::vector<GameThingInfo> paid;
    server.With("player", [&](practice::Player& me) {
        for (const Mail& mail : me.Get<MSG_MAIL_LIST_RSP>().mails)
            if (mail.title == "MAIL/SPECIAL_CHALLENGE") paid = mail.attachments;
        EXPECT_EQ(me.World().Get<Dares>(me.Id()).miniPoints, 0) << "the next small event has begun";
    });
    ASSERT_EQ(paid.size(), 2u);
    EXPECT_EQ(paid.front().count, 100) << "what its screen promises for the first place";
}

TEST_F(ChallengesTest, ARecordIsTakenAndTakenBackADayLater)
{
    Know([](practice::Player& me) {
        me.World().Everybody();
        const std::string torvald = me.World().FindByName("Torvald")->Id();
        me.World().Change<HallOfFame>().records = {{.id = "Rask", .holder = me.Id(), .since = practice::Now(), .time = 55},
                                                   {.id = "Oak", .holder = torvald, .time = 12},
                                                   {.id = "Smith", .holder = me.Id(), .since = 1, .time = 70}};
    });
    ASSERT_TRUE(EnterCity());
    Send<MSG_GUINNESS_CHALLENGE_OPEN_REQ>();
    ASSERT_TRUE(Reach("GuinnessChallengePreview"));
    const auto holder = [] {
        return std::string(GuinnessChallengeMgr::Instance().GetGuinnessChallengeInfo("Rask")->userInfo->name);
    };
    EXPECT_EQ(holder(), PlayerMgr::LocalPlayerName());
    const auto time = [](const char* id) { return GuinnessChallengeMgr::Instance().GetGuinnessChallengeInfo(id)->time.Get(); };
    EXPECT_EQ(time("Oak"), 75) << "no resident is that fast";
    EXPECT_EQ(time("Smith"), 70);
    EXPECT_TRUE(GuinnessChallengeMgr::Instance().GetGuinnessChallengeInfo("Smith")->breakRecord) << "too fast for Ysolde";
    server.With("player",
                [](practice::Player& me) { me.World().Change<HallOfFame>().records.front().since = practice::Now() - 86'401; });
    Send<MSG_GUINNESS_CHALLENGE_OPEN_REQ>();
    EXPECT_TRUE(Wait("Hedda", [&] { return holder() == "Hedda"; }));
    ASSERT_TRUE(Press("Record_Rask"));
    ASSERT_TRUE(Reach("GuinnessChallengeSetup"));
    CatchFight();
    ASSERT_TRUE(Press("BattleSetupConfirm"));
    ASSERT_TRUE(Reach("GuinnessChallengeEditTeam"));
    ASSERT_TRUE(Press("EditTeamConfirm"));
    ASSERT_TRUE(Wait("the request", [] { return s_requests > 0; }));
    EXPECT_EQ(s_asked.guinnessChallengeId, "Rask");
    EXPECT_EQ(s_asked.encounterDifficulty, CampaignDifficultyNormal);
}

// From the set-up screen to the report, with the server's data afterwards.
TEST_F(ChallengesTest, EachOfThemIsFoughtToItsEnd)
{
    practice::s_saidTime = kNoonC;
    WallClock::Follow(DateTime::FromUnix(kNoonC));
    Know([](practice::Player& me) {
        for (MsgHeroInfo& hero : me.Change<MSG_PLAYER_DATA_RSP>().heroInfo) {
            MemHero& his = hero.heroInfo.Make();
            his.level = 40;
            his.colorRank = 8;
            his.star = 5;
            his.abilityLevels = {40, 40, 40, 40, -1};
        }
        Dares& dares = me.World().Change<Dares>(me.Id());
        dares.miniBeaten = {false, false, false};
        dares.miniBoss = MiniBoss{.miniBossId = "Plate",
                                  .endTime = practice::NowMilliseconds() + 900'000,
                                  .chapter = 1,
                                  .secondMiniBossId = "Hymn",
                                  .thirdMiniBossId = "Ember"};
    });
    ASSERT_TRUE(EnterCity());
    const auto fight = [&](const char* setup) {
        SCOPED_TRACE(setup);
        ASSERT_TRUE(Reach(setup));
        ASSERT_TRUE(Press("BattleSetupConfirm"));
        ASSERT_TRUE(Wait("the team", [] { return GameUI::CurrentScreen().ends_with("EditTeam") && GameUI::IsIdle(); }));
        ASSERT_TRUE(Press("EditTeamConfirm"));
        ASSERT_TRUE(Reach("CombatDeploy"));
        ASSERT_TRUE(Press("Begin"));
        ASSERT_TRUE(Wait("the fight", [] { return GameUI::CurrentScreen() == "CombatNew"; }));
        EnemyBot::EnableCombat(TEAM_FRIEND, true);
        ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport"; }, 200));
        EXPECT_EQ(CombatMgr::Instance().Result().result, CombatResult_Victory);
        EXPECT_FALSE(CombatMgr::Instance().Result().rewards.empty());
        const auto isBack = [] {
            const bool isThere = GameUI::CurrentScreen() == "Manor" && GameUI::IsIdle() && LevelMgr::Instance().IsFinished() &&
                                 !GameUI::IsAnyDialogOpened();
            if (!isThere && GameUI::IsIdle() && !GameUI::IsAnyDialogOpened() && GameUI::CurrentScreen() != "CombatReport")
                PressKey(Key::Back);
            else if (!isThere)
                TapOnlyButton(OfSeveral::Main);
            return isThere;
        };
        ASSERT_TRUE(Wait("the city", isBack, 60));
    };
    struct Chat final : WorldChat
    {
        std::string said;
        void SendWorldNotify(std::string text) override { said += text; }
    } chat;
    WorldChat* const usual = std::exchange(WorldChat::s_current, &chat);
    const Guard back = [&] { WorldChat::s_current = usual; };
    Entrances::Of("DailyChallenge").open("DailyChallenge");
    fight("ScreenDailyChallenge");
    EXPECT_TRUE(chat.said.starts_with("<dc_replay:")) << chat.said;
    EXPECT_NE(chat.said.find(":99:"), std::string::npos) << chat.said << ": without help";
    int items = 0;
    for (const GameThingInfo& reward : CombatMgr::Instance().Result().rewards)
        items += reward.thing == GameItem ? reward.count : 0;
    EXPECT_GT(items, 2) << "two are sure, and its screen shows more";
    EXPECT_EQ(DailyChallengeMgr::CurrentState(), DailyChallengeMgr::DailyChallengeState::Done);
    Entrances::Of("SpecialChallenge").open("SpecialChallenge");
    fight("ScreenSpecialChallenge");
    EXPECT_EQ(SpecialChallengeMgr::GetCurrentTier(), 2);
    MiniBossMgr::OpenMiniBossSetup();
    fight("MiniBossSetup");
    EXPECT_EQ(BattleModeFeature::EnemyIdOf(Battle::Current()), "Plate_CampaignDifficultyNormal");
    EXPECT_EQ(MiniBossMgr::Data().miniBossState, (std::vector{true, false, false}));
    Send<MSG_GUINNESS_CHALLENGE_OPEN_REQ>();
    ASSERT_TRUE(Reach("GuinnessChallengePreview"));
    ASSERT_TRUE(Press("Record_Rask"));
    fight("GuinnessChallengeSetup");
    Send<MSG_GUINNESS_CHALLENGE_OPEN_REQ>();
    ASSERT_TRUE(Reach("GuinnessChallengePreview"));
    EXPECT_EQ(GuinnessChallengeMgr::Instance().GetGuinnessChallengeInfo("Rask")->userInfo->name, PlayerMgr::LocalPlayerName());
}

} // namespace
} // namespace kelmor
