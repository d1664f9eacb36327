#include "config/Days.h"
#include "platform/KBi.h"
#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

struct PeopleTest : PlayerTest
{
    ~PeopleTest() override { PlayerMgr::onNameCacheUpdated.Clear(); }
    PlayerMgr& people = PlayerMgr::Instance();
};

TEST_F(PeopleTest, NewsReplaceTheOldCardButNotNewerNumbers)
{
    std::vector<std::size_t> told;
    PlayerMgr::onNameCacheUpdated.Add([&told](const std::vector<IdNameMapping>& news) { told.push_back(news.size()); });
    Hear<MSG_ID_NAME_MAPPING_RSP>(
        {.idnames = {{.userId = "b", .userName = "Berit", .level = 3, .activetime = 50, .beLikedTwice = 4},
                     {.userId = "c", .userName = "Calle", .level = 1}}});
    people.UpdateLocalLikeTwice("b", 3); // one more than 4
    people.UpdateIdNameCacheLastActive("b", 70);
    Hear<MSG_ID_NAME_MAPPING_RSP>({.idnames = {{.userId = "b", .userName = "Queen Berit", .level = 9, .activetime = 60}}});
    EXPECT_THAT(told, ElementsAre(2, 1));
    EXPECT_EQ(people.GetNameById("b"), "Queen Berit");
    EXPECT_EQ(people.GetLevelById("b"), 9);
    EXPECT_EQ(people.GetLastActiveTimeById("b"), 70);
    EXPECT_EQ(people.GetLikedTwiceById("b"), 5);
    EXPECT_EQ(people.GetLastActiveTimeById("nobody"), -1);
    EXPECT_EQ(people.GetInfoById(""), nullptr);
}

class Waiter : public Component
{
    PLAIN_COMPONENT(Waiter)
public:
    void Take(const IdNameMapping& card) { names.push_back(card.userName); }
    std::vector<std::string> names;
};

TEST_F(PeopleTest, AnyNumberWaitsForTheSameNameAndHearsItOnce)
{
    Object& object = Object::Make("waiters");
    const std::array<Ref<Waiter>, 3> waiters{object.Add<Waiter>(), object.Add<Waiter>(), object.Add<Waiter>()};
    for (const int i : {0, 1}) IdNameMappingDelegater::Regist("b", {*waiters[i], &Waiter::Take});
    IdNameMappingDelegater::Regist("c", {*waiters[2], &Waiter::Take});
    for (int i = 0; i < 2; ++i) Hear<MSG_ID_NAME_MAPPING_RSP>({.idnames = {{.userId = "b", .userName = "Berit"}}});
    EXPECT_THAT(waiters[0]->names, ElementsAre("Berit"));
    EXPECT_THAT(waiters[1]->names, ElementsAre("Berit"));
    EXPECT_THAT(waiters[2]->names, IsEmpty());
}

TEST_F(PeopleTest, LikesAndBlocksCountOnce)
{
    EXPECT_TRUE(people.UpdateLoaclDailyLikeList("b"));
    EXPECT_FALSE(people.UpdateLoaclDailyLikeList("b"));
    EXPECT_TRUE(people.HasLiked("b"));
    KUtility::SetGmPassTime(UserDays().Left());
    EXPECT_TRUE(people.UpdateLoaclDailyLikeList("b")) << "the next day";
    Load({.blackInfoList = {{.userId = "c", .userName = "Calle"}}});
    EXPECT_FALSE(people.UpdateLoaclBlackList("c"));
    EXPECT_TRUE(people.UpdateLoaclBlackList("b"));
    EXPECT_TRUE(people.RemoveUserFromLoaclBlackList("c"));
    EXPECT_FALSE(people.RemoveUserFromLoaclBlackList("c"));
    EXPECT_EQ(people.GetBlackInfo().size(), 1u);
}

TEST_F(PeopleTest, MessagesOfTheServerAreShownInThePlayersLanguage)
{
    Localisation::Add("English", "X = {0} won {1}\nX_TITLE = Victory\nHERO = The hero");
    Hear<MSG_SYSTEM_MSG_RSP>({.main = "UNKNOWN"});
    EXPECT_FALSE(GameUI::IsDialogOpened("MessageLarge"));
    Hear<MSG_SYSTEM_MSG_RSP>({.main = "X", .parts = {"HERO", "5", "", "", "", "", "too many"}});
    const auto* dialog = root->GetObject().GetBelow<GameDialogMessageLarge>();
    ASSERT_TRUE(dialog);
    EXPECT_EQ(dialog->labelTitle->GetText(), "Victory");
    EXPECT_EQ(dialog->page->GetObject().GetBelow<UILabel>()->GetText(), "The hero won 5");
}

TEST_F(PeopleTest, ARefusedNameIsAWarningAndANewOneIsTold)
{
    KBi::SetEnabled(true);
    EXPECT_TRUE(Answers::Instance().TellError({.id = MSG_PLAYER_SET_NAME_RSP, .error = NOT_ENOUGH_SPACE}));
    Hear<MSG_PLAYER_SET_NAME_RSP>({.name = "Berit"});
    EXPECT_THAT(voice.toasts, ElementsAre("ERROR/NOT_ENOUGH_SPACE", "SET_PLAYER_NAME_SUCCESS"));
    EXPECT_TRUE(
        std::ranges::any_of(log, [](const LogEntry& entry) { return entry.text.find("userName=Berit") != std::string::npos; }));
}

TEST_F(PeopleTest, NobodyIsFamousBeforeTheFortressOpens)
{
    const auto best = [&](int league) {
        Me().pvpInfo.pvpLevel = league;
        Hear<MSG_PLAYER_BEHAVIOUR_INFO_RSP>({.bestPvPRankAttained = 7, .bestPvPRatingAttained = 900, .totalKills = 5});
        const auto& info = people.GetPlayerBehaviour();
        return std::vector<int>{info.bestPvPRankAttained, info.bestPvPRatingAttained, info.totalKills};
    };
    EXPECT_THAT(best(LeagueNone), ElementsAre(0, 0, 5));
    EXPECT_THAT(best(LeagueGold), ElementsAre(7, 900, 5));
}

TEST_F(PeopleTest, StarsAndPricesOfTime)
{
    const struct
    {
        int score, stars;
    } scores[] = {{0, 0}, {1, 1}, {49, 1}, {50, 2}, {79, 2}, {80, 3}, {100, 3}, {101, 0}};
    for (const auto& c : scores) EXPECT_EQ(PlayerMgr::CalcScoreStar(c.score), c.stars) << c.score;
    EXPECT_EQ(PlayerMgr::GetGemCurrencyCost(3600, 0, 0), 70);
    EXPECT_EQ(PlayerMgr::GetGemCurrencyCost(0, 150, 49), 1);
    EXPECT_EQ(PlayerMgr::GetGemCurrencyCost(1, 0, 0), 2);
}

} // namespace
} // namespace kelmor
