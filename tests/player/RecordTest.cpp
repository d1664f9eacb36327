#include "player/Price.h"
#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

struct RecordTest : PlayerTest
{
    ~RecordTest() override
    {
        Player::OnPlayerLevelChanged.Clear();
        Player::OnPlayerItemChanged.Clear();
        Player::OnPlayerNameChanged.Clear();
        Player::OnWornRunesAsked.Clear();
        OnHappened().Clear();
    }
};

TEST_F(RecordTest, ChangesOfNameAndLevelAreToldOnce)
{
    std::vector<std::string> told;
    Player::OnPlayerLevelChanged.Add(
        [&told](int before, int after) { told.push_back(std::to_string(before) + ">" + std::to_string(after)); });
    Player::OnPlayerNameChanged.Add([&told](std::string_view, std::string_view name) { told.emplace_back(name); });
    OnHappened().Add([&told](const Happening& happening) { told.push_back(EnumName(happening.kind)); });
    EXPECT_EQ(Me().Name(), ""); // until the server says it
    for (int i = 0; i < 2; ++i) {
        Me().SetName("Ansa");
        Me().SetLevel(12);
    }
    EXPECT_THAT(told, ElementsAre("GAME_EVENT_TYPE_SETPLAYERNAME", "Ansa", "0>12", "GAME_EVENT_TYPE_PLAYERLEVEL"));
    EXPECT_EQ(PlayerMgr::Instance().GetNameById("me"), "Ansa");
    EXPECT_EQ(PlayerMgr::Instance().GetLevelById("me"), 12);
}

TEST_F(RecordTest, BeforeTheFirstLoadThePlayerIsEmpty)
{
    PlayerMgr::Instance().PutPlayer(nullptr);
    EXPECT_EQ(PlayerMgr::GetLocalPlayer(), nullptr);
    Me().SetGemCurrency(5); // an early message
    EXPECT_EQ(Me().Level(), 0);
    EXPECT_FALSE(Price({GameFoodCurrency, 1}).IsHeld());
    PlayerMgr::Instance().UpdatePlayer("me");
    EXPECT_EQ(Me().UserId(), "me");
    EXPECT_EQ(Me().GemCurrency(), 0);
}

TEST_F(RecordTest, ExperienceBringsLevels)
{
    const struct
    {
        int exp, level;
    } cases[] = {{0, 1}, {99, 1}, {100, 2}, {299, 2}, {300, 3}, {620, 4}, {122'499, 49}, {122'500, 50}, {2'000'000'000, 50}};
    for (const auto& c : cases) EXPECT_EQ(PlayerMgr::FindApproachLevel(c.exp), c.level) << c.exp;
    Me().AddExp(-5);
    EXPECT_EQ(Me().Exp(), 0);
    Me().AddExp(620);
    EXPECT_EQ(Me().Level(), 4);
    EXPECT_EQ(PlayerMgr::GetLevelStaticInfo(0).foodMax, 0);
    EXPECT_EQ(PlayerMgr::GetLevelStaticInfo(51).foodMax, 0);
}

TEST_F(RecordTest, ItemsAndRunesCountUpAndGo)
{
    std::vector<std::string> told;
    Player::OnPlayerItemChanged.Add([&told](std::string_view id, Player::ItemEvent event) {
        told.push_back(std::string(id) + (event == Player::CountChanged ? " count" : " data"));
    });
    Me().SetItems({{.name = "Potion", .number = 1}, {.name = "Potion", .number = 3}});
    Me().ModItem("Potion", -3);
    Me().ModItem("Potion", -1); // there is none
    Me().ModItem("Scroll", 2);
    EXPECT_EQ(Me().ItemCount("Potion"), 0);
    EXPECT_EQ(Me().GetItem("Potion"), nullptr);
    EXPECT_EQ(Me().ItemCount("Scroll"), 2);

    Me().SetRunes({Rune{.id = 7, .star = 3}, Rune{.id = 8, .star = 5}});
    Me().UpdateRune(7, {.id = 7, .star = 5});
    Me().UpdateRune(99, {.id = 99});
    Me().RemoveRune(8);
    EXPECT_EQ(Me().GetRuneNumWithStar(5), 1);
    EXPECT_EQ(Me().GetRune(99), nullptr);
    EXPECT_THAT(told, ElementsAre("Potion count", "Scroll count", "7 data", "8 count"));
}

TEST_F(RecordTest, NewsOfItemsAndRunesTellWhatCameAndWent)
{
    std::vector<std::string> told;
    OnHappened().Add([&told](const Happening& happening) {
        told.push_back(EnumName(happening.kind).substr(16) + " " + std::to_string(happening.count));
    });
    for (const int count : {5, 5, 2, 0}) Hear<MSG_ITEM_UPDATE>({.id = "Potion", .count = count});
    EXPECT_THAT(told, ElementsAre("GETITEM 5", "USEITEM 3", "USEITEM 2"));
    Me().SetItems({{.name = "Key", .number = 3}});
    EXPECT_TRUE(Spend({GameItem, 2, "Key"})); // applied ahead of the server, whose message then changes nothing
    Hear<MSG_ITEM_UPDATE>({.id = "Key", .count = 1});
    EXPECT_EQ(told.size(), 4u);
    EXPECT_EQ(told.back(), "USEITEM 2");
    for (const int star : {3, 4}) Hear<MSG_RUNE_UPDATE>({.id = 7, .rune = Rune{.id = 7, .star = star}});
    EXPECT_EQ(Me().GetRune(7)->star, 4);
}

// The argument may refer to the item that is being removed.
TEST_F(RecordTest, TheLastOfAnItemIsToldByItsOwnName)
{
    std::vector<std::string> told;
    Player::OnPlayerItemChanged.Add([&told](std::string_view id, Player::ItemEvent) { told.emplace_back(id); });
    OnHappened().Add([&told](const Happening& happening) { told.push_back(happening.id); });
    Me().SetItems({{.name = "Potion", .number = 3}});
    Me().ModItem(Me().Items().begin()->first, -3);
    Me().SetItems({{.name = "Scroll", .number = 3}});
    Me().UpdateItem(Me().Items().begin()->first, 0);
    EXPECT_THAT(told, ElementsAre("Potion", "Scroll", "Scroll"));
}

TEST_F(RecordTest, RunesOfHeroesAreCollectedOnceUntilTheyChange)
{
    static const Rune worn{.id = 5};
    int asked = 0;
    Player::OnWornRunesAsked.Add([&asked](Player::WornRunes& runes) {
        ++asked;
        runes[5] = &worn;
    });
    EXPECT_EQ(Me().GetRuneInHero().count(5), 1u);
    Me().GetRuneInHero();
    EXPECT_EQ(asked, 1);
    Me().WornRunesChanged();
    Me().GetRuneInHero();
    EXPECT_EQ(asked, 2);
}

TEST_F(RecordTest, BelongingsAreMadeOnceAndGoWithTheRecord)
{
    static int alive;
    alive = 0;
    struct Crown
    {
        explicit Crown(Player& player) : owner(player.UserId()) { ++alive; }
        ~Crown() { --alive; }
        std::string owner;
    };
    struct Hoard
    {
        int gold = 0;
    };
    Me().Get<Hoard>().gold = 5;
    EXPECT_EQ(Me().Get<Crown>().owner, "me");
    EXPECT_EQ(Me().Get<Hoard>().gold, 5);
    EXPECT_EQ(alive, 1);
    PlayerMgr::Instance().UpdatePlayer("me");
    EXPECT_EQ(alive, 0);
    EXPECT_EQ(Me().Get<Hoard>().gold, 0);
}

TEST_F(RecordTest, NewFramesAndPortraitsAreAnnouncedAfterTheFirstLoad)
{
    Load({.frames = PortraitFrameData{.unlockedFrames = {1}}, .icons = PortraitFrameData{}});
    Load({.frames = PortraitFrameData{.unlockedFrames = {1, 77}}});
    Run(0.5);
    EXPECT_FALSE(GameUI::IsDialogOpened("CityNotice"));
    Load({.frames = PortraitFrameData{.unlockedFrames = {1, 2}}, .icons = PortraitFrameData{.unlockedFrames = {2}}});
    EXPECT_TRUE(Wait("the notice", [] { return GameUI::IsDialogOpened("CityNotice"); }));
    EXPECT_THAT(PlayerMgr::GetSelectFrameIconList(),
                ElementsAre("player_headframe_01", "player_headframe_02", "player_headframe_03"));
    EXPECT_EQ(PlayerMgr::GetSelectIconList().back(), "portrait_wolf");
}

TEST_F(RecordTest, LeaguesAndAlliancesFollowTheServer)
{
    const auto rise = [](int level, int rating) {
        Hear<MSG_PVP_LEVEL_CHANGED_NTY>({.pvpLevel = level, .rating = rating, .pvpType = AutoChess});
    };
    rise(2, 900);
    Run(0.5);
    EXPECT_FALSE(GameUI::IsDialogOpened("CityNotice")); // the first league is no promotion
    rise(3, 1200);
    EXPECT_TRUE(Wait("the notice", [] { return GameUI::IsDialogOpened("CityNotice"); }));
    EXPECT_EQ(Me().autoChessInfo.rating, 1200);
    EXPECT_EQ(Me().pvpInfo.pvpLevel, 0);

    for (const auto& [id, event] : {std::pair{7, AE_JOIN}, {0, AE_KICK}, {8, AE_CREATE}, {0, AE_DISBAND}})
        Hear<MSG_PLAYER_PUSH_EVENT_NTY>(
            {.pushEvents = {{.type = PET_ALLIANCE_CHANGED, .allianceId = id, .allianceEvent = event}}});
    EXPECT_THAT(voice.toasts,
                ElementsAre("ALLIANCE/ALLIANCE_JOINED", "ALLIANCE/ALLIANCE_KICKED_OUT", "ALLIANCE/ALLIANCE_DISBANDED"));
    EXPECT_EQ(Me().allianceId, 0);
}

TEST_F(RecordTest, TheRatingGoesToTheLeaderboardThatIsSet)
{
    struct Board : KAccount::ServiceProvider
    {
        void ReportScore(std::int64_t score, const std::string& leaderboard) override
        {
            told.push_back(leaderboard + " " + std::to_string(score));
        }
        explicit Board(std::vector<std::string>& told) : told(told) {}
        std::vector<std::string>& told;
    };
    std::vector<std::string> told;
    KAccount::Register(std::make_unique<Board>(told));
    Load({.rating = 900});
    Configure({{"GameCenterLeaderboard_PvpLadder", "ladder"}});
    Load({.rating = 950});
    EXPECT_THAT(told, ElementsAre("ladder 950"));
}

// Each at its own time, also when they are close to each other.
TEST_F(RecordTest, BroadcastsShowAtTheirTime)
{
    const auto at = [](int seconds) { return KUtility::ServerNow() + TimeSpan::WholeSeconds(seconds); };
    const DateTime soon = at(12);
    const Broadcast first{.time = at(10).ToText(), .message = "first"};
    const Broadcast second{.time = fmt::format("{}/{}/{} {}:{}:{}", soon.Month(), soon.Day(), soon.Year(), soon.Hour(),
                                               soon.Minute(), soon.Second()),
                           .message = "second"};
    for (const Broadcast& broadcast :
         {first, second, first, Broadcast{.time = at(-60).ToText(), .message = "past"}, Broadcast{.time = "soon"}})
        Me().AddBroadcast(broadcast);
    Run(10.9);
    EXPECT_THAT(voice.toasts, ElementsAre("first"));
    Run(5);
    EXPECT_THAT(voice.toasts, ElementsAre("first", "second"));
}

TEST_F(RecordTest, TheMerchantIsChosenOnceByThePoints)
{
    EXPECT_EQ(Me().GetMysteryMerchant(), "");
    Configure({{"MysteryMerchantCount", "3"}, {"MysteryMerchant1", "100"}, {"MysteryMerchant2", "200"}});
    Me().mysteryPoint = 150;
    EXPECT_EQ(Me().GetMysteryMerchant(), "MysteryMerchant2");
    Me().mysteryPoint = 5;
    EXPECT_EQ(Me().GetMysteryMerchant(), "MysteryMerchant2");
}

TEST_F(RecordTest, OnlyTheLastLoadsFriendsCount)
{
    Hear<MSG_ADD_REMOVE_FRIEND_RSP>({.userList = {"berit"}});
    EXPECT_THAT(Me().friendList, ElementsAre("berit"));
    Hear<MSG_ADD_REMOVE_FRIEND_RSP>({});
    EXPECT_THAT(Me().friendList, IsEmpty());
}

TEST_F(RecordTest, CampaignRecordsTellFinishedNodesStarsAndThePlaysOfToday)
{
    const std::int64_t now = KUtility::NowMilliSec(), day = 86'400'000;
    Load({.campaignHistory = {{.name = "C1_E1_Normal", .score = 100, .playCount = 3, .time = now},
                              {.name = "C1_E2_Normal", .score = 40, .playCount = 3, .time = now - day},
                              {.name = "C1_E3_Elite", .score = 0, .playCount = 1}}});
    EXPECT_TRUE(CampaignRecords::IsCampaignFinished("C1_E1_Normal"));
    EXPECT_FALSE(CampaignRecords::IsCampaignFinished("C1_E3_Elite"));
    EXPECT_FALSE(CampaignRecords::IsCampaignFinished(""));
    EXPECT_EQ(CampaignRecords::GetRecord("C1_E1_Normal")->playCount, 3);
    EXPECT_EQ(CampaignRecords::GetRecord("C1_E2_Normal")->playCount, 0);
    EXPECT_EQ(CampaignRecords::GetRecord("C9"), nullptr);

    auto& records = Me().Get<CampaignRecords>();
    EXPECT_EQ(records.GetRecordFitlerCount({"star:1"}), 2);
    EXPECT_EQ(records.GetRecordFitlerCount({"STAR:3", "id:Normal"}), 1);
    EXPECT_EQ(records.GetRecordFitlerCount({"id:", "level:5", "star"}), 3);

    std::vector<std::string> changes;
    CampaignRecords::OnCampaignRecordsChanged.Add([&changes](const CampaignRecords::Change* change) {
        changes.push_back(!change ? "all" : change->isFirstFinish ? "first" : change->isImprovement ? "better" : "same");
    });
    records.UpdateCampaignHistory({.name = "C1_E3_Elite", .score = 30});
    records.UpdateCampaignHistory({.name = "C1_E2_Normal", .score = 60});
    records.UpdateCampaignHistory({.name = "C1_E2_Normal", .score = 30});
    records.UpdateCampaignHistory({.name = "C1_E4_Normal", .score = 0});
    EXPECT_THAT(changes, ElementsAre("first", "better", "same", "same")) << "a defeat finishes nothing";
    EXPECT_EQ(records.Score("C1_E2_Normal"), 30);
    CampaignRecords::OnCampaignRecordsChanged.Clear();
}

TEST_F(RecordTest, TheCrashReporterKnowsTheNewName)
{
    std::string name;
    OnReport().Add([&](Service, std::string_view what, const TraceValues& values) {
        if (what == "user name") name = values.front().second;
    });
    KBi::SetEnabled(true);
    Hear<MSG_PLAYER_SET_NAME_RSP>({.name = "Berit"});
    EXPECT_EQ(name, "Berit");
    OnReport().Clear();
}

} // namespace
} // namespace kelmor
