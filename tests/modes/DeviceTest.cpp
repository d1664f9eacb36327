#include "engine/Device.h"
#include "collection/heroes/HeroMgr.h"
#include "config/Configurations.h"
#include "core/GameQualities.h"
#include "core/Nodes.h"
#include "engine/Background.h"
#include "engine/Calendar.h"
#include "engine/Guard.h"
#include "engine/Preferences.h"
#include "engine/Web.h"
#include "modes/device/InstallCallback.h"
#include "modes/device/NotificationMgr.h"
#include "modes/device/Outside.h"
#include "modes/device/QuestionnaireMgr.h"
#include "platform/KAccount.h"
#include "platform/KBi.h"
#include "platform/Services.h"
#include "platform/Translation.h"
#include "player/GameSettings.h"
#include "player/PlayerMgr.h"
#include "server/Time.h"
#include "support/GameTest.h"
#include "support/MoreSheets.h"
#include "support/PlayerTest.h"
#include "support/RoughServer.h"
#include "ui/GameUI.h"

// Services of the device and of other companies, replaced by the test.
namespace kelmor
{
namespace
{
using namespace proto;

class Phone final : public LocalNotifications, public DeviceActions
{
public:
    Phone()
    {
        Use(this);
        Device::SetActions(this);
    }
    ~Phone() override
    {
        Use(nullptr);
        Device::SetActions(nullptr);
    }
    bool CanShow() const override { return true; }
    bool AreAllowed() const override { return isAllowed; }
    void Allow() override { isAllowed = true; }
    void Schedule(LocalNotification notification) override { scheduled.push_back(notification.seconds); }
    void CancelAll() override { scheduled.clear(); }
    std::string TakeLaunch() override { return std::exchange(launchedBy, {}); }
    bool OpenAddress(const std::string& address) override { return opened = address, canOpen; }
    bool isAllowed = true, canOpen = true;
    std::vector<double> scheduled;
    std::string opened, launchedBy;
};

class DeviceTest : public GameTest
{
protected:
    DeviceTest() { practice::s_saidTime = 1'800'000'000; } // eight in the morning
    Phone phone;
};

TEST_F(DeviceTest, FoodThatIsFullCallsThePlayerBack)
{
    server.With("player", [](practice::Player& me) {
        me.Change<practice::MSG_PLAYER_DATA_RSP>().campaignHistory = {{.name = "C1_E5_Normal", .score = 3}};
    });
    ASSERT_TRUE(EnterCity());
    Player& player = *PlayerMgr::GetLocalPlayer();
    const LevelStaticInfo& level = PlayerMgr::GetLevelStaticInfo(player.Level());
    const auto missing = [&](int portions) {
        player.AddResource(ResFoodCurrency, level.foodMax - portions * level.foodAmount - player.GetResource(ResFoodCurrency));
    };
    missing(16);
    Engine::Pause();
    Engine::Pause(); // twice in a row
    ASSERT_EQ(phone.scheduled.size(), 33u) << "thirty days, food, and two merchants";
    EXPECT_EQ(phone.scheduled[30], 16 * level.foodRate + 300);
    EXPECT_NEAR(phone.scheduled[31], 20 * 60 + 300, 60) << "it is eight, he comes at twenty past";
    EXPECT_NEAR(phone.scheduled[32], 50 * 60 + 300, 60);
    Engine::Resume();
    EXPECT_TRUE(phone.scheduled.empty());
    missing(1);
    NotificationMgr::PostNotifications();
    EXPECT_EQ(phone.scheduled.size(), 32u) << "the food is there before he is away";
}

TEST_F(DeviceTest, ALaunchByANotificationIsCounted)
{
    struct Listener final : KBi::ServiceProvider
    {
        explicit Listener(std::vector<std::string>& launches) : launches(launches) {}
        void SetInfo(const std::string&) override {}
        void TutorialComplete() override {}
        void TrackEvent(std::string_view event, const TraceValues& values) override
        {
            if (event == "start_with") launches.push_back(values.front().second);
        }
        std::vector<std::string>& launches;
    };
    std::vector<std::string> launches;
    ASSERT_TRUE(EnterCity());
    KBi::Register(std::make_unique<Listener>(launches));
    for (const char* text : {"NOTIFICATION/DAILY", "NOTIFICATION/MERCHANT", "", "NOTIFICATION/FOOD_FULL_TITLE"}) {
        Engine::Pause();
        if (*text) phone.launchedBy = Localisation::Get(text);
        Engine::Resume();
    }
    EXPECT_THAT(launches, ElementsAre("DailyNotification", "MerchantNotification"));
}

TEST_F(DeviceTest, TheServerLearnsTheIdForRemoteNotifications)
{
    ASSERT_TRUE(EnterCity());
    const auto told = [&] { return server.Count(MSG_DEVICE_INFO_UPDATE_REQ); };
    const int before = told();
    for (const char* id : {"phone-7", "phone-7", ""}) OnRemoteNotificationUserId()(id);
    EXPECT_TRUE(Wait("the server", [&] { return told() == before + 2; }));
    EXPECT_EQ(NotificationMgr::RemoteNotificationUserId(), "");
    OnRemoteNotificationUserId()("phone-8");
    Run(1);
    ASSERT_TRUE(EnterCity()) << "again";
    EXPECT_EQ(NotificationMgr::RemoteNotificationUserId(), "phone-8");
}

TEST_F(DeviceTest, ACodeIsTypedInTheOptions)
{
    ASSERT_TRUE(EnterCity());
    int sent = 0;
    const auto type = [&](const char* code) -> testing::AssertionResult {
        if (auto typed = Type("input", code); !typed) return typed;
        if (auto pressed = Press("PromoCodeConfirm"); !pressed) return pressed;
        ++sent;
        return Wait("the answer", [&] { return server.Count(MSG_USE_PROMO_CODE_REQ) == sent; });
    };
    const auto open = [&]() -> testing::AssertionResult {
        GameUI::OpenDialog("Options", PlayerMgr::Instance());
        return Press("OptionsPromoCode");
    };
    ASSERT_TRUE(open());
    ASSERT_TRUE(type("firstsnow"));
    Run(0.5);
    EXPECT_TRUE(GameUI::IsDialogOpened("InputPromoCode")) << "it is out of date";
    ASSERT_TRUE(type("lantern ")); // a keyboard adds the blank
    ASSERT_TRUE(Wait("the gift", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    EXPECT_FALSE(GameUI::IsDialogOpened("InputPromoCode"));
    GameUI::CloseDialog("GameThingGains");

    ASSERT_TRUE(open());
    TestVoice voice;
    ASSERT_TRUE(type("lantern"));
    EXPECT_TRUE(Wait("the word", [&] { return !voice.toasts.empty(); }));
    EXPECT_THAT(voice.toasts, ElementsAre("PROMO_CODE_USED"));
    EXPECT_TRUE(GameUI::IsDialogOpened("InputPromoCode"));
}

TEST_F(DeviceTest, AnotherPictureIsOfferedWhereItCanBeAnswered)
{
    settings["EnableSetQualityLevelByPerformanceTuner"] = "true";
    GameQualities::Propose(QualityLevel::Low);
    ASSERT_TRUE(EnterCity());
    Run(1);
    EXPECT_TRUE(GameUI::IsDialogOpened("Prompt")) << "the loading screen would have closed it";
}

TEST_F(DeviceTest, HelpIsAPageOfTheServer)
{
    ASSERT_TRUE(EnterCity());
    UIGameSettings::Current().helpCallBack();
    EXPECT_NE(phone.opened.find("/zendesk/login?sessionid="), std::string::npos);
    const WebRequest page = Fetch(phone.opened);
    ASSERT_TRUE(Wait("the page", [&] { return page.IsDone(); }));
    EXPECT_NE(page.Text().find("<h1>Help"), std::string::npos);
    ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
    ASSERT_TRUE(Reach("Hero"));
    ASSERT_TRUE(Press("btnCommunity"));
    EXPECT_THAT(phone.opened, testing::EndsWith("&communityUrl=harl"));
    phone.canOpen = false;
    TestVoice voice;
    UIGameSettings::Current().helpCallBack();
    EXPECT_THAT(voice.toasts, ElementsAre("HELP/NOT_HERE"));
}

TEST_F(PlayerTest, WhoHasGoneForTodayIsAnnouncedForTomorrow)
{
    const Phone phone;
    MoreSheets::Use({{"StoreInfo", ",Name,Arrive time,Keep Time\ns,ScheduledMerchant1,0800;2000,900\n"}});
    WallClock::Follow(DateTime::FromUnix(1'798'146'000)); // 21:00
    PlayerMgr::Instance().UpdatePlayer("me");
    ASSERT_TRUE(Configuration().Load("StoreUnlock=C1_E5_Normal", "test"));
    Load({.level = 20});
    NotificationMgr::PostNotifications();
    const std::size_t others = phone.scheduled.size();
    Load({.level = 20, .campaignHistory = {{.name = "C1_E5_Normal", .score = 3}}});
    NotificationMgr::PostNotifications();
    EXPECT_EQ(phone.scheduled.size(), others + 1) << "before the store was open he wasn't heard of";
    EXPECT_EQ(phone.scheduled.back(), 11 * 3600 + 300) << "at 8:05";
    WallClock::FollowDevice();
}

// ---- questionnaires

TEST_F(PlayerTest, APageOfQuestionsCountsOnceItIsOpen)
{
    Phone phone;
    MoreSheets::Use(
        {{"SurveyInfo", ",Survey Id,URL,Description Text,Accepted Text,Declined Text,Error Text,Button Yes,Button No,Title "
                        "Text\nSurvey,Spring,https://questions.example,ASK,THANKS,PITY,CLOSED,YES,NO,TITLE\n"},
         {"QuestInfo", ",QuestID,QuestType,QuestTemp,RequireID,RequireCount\nq,Opinion,Achievement,Questionnaire,Spring,1\n"}});
    PlayerMgr::Instance().UpdatePlayer("me");
    Load({.level = 20, .quests = {{.id = "Opinion", .state = QUEST_STATE_TYPE_INPROGRESS}}});
    const auto ask = [&](bool agrees) {
        QuestionnaireMgr::Instance().OnOpenRequest();
        EXPECT_TRUE(voice.Press("ASK", agrees));
        Run(0.1);
    };
    ask(false);
    EXPECT_TRUE(voice.Press("PITY"));
    phone.canOpen = false;
    ask(true);
    EXPECT_TRUE(voice.Press("CLOSED"));
    EXPECT_TRUE(QuestionnaireMgr::GetActiveInfo()) << "he can still say it";
    phone.canOpen = true;
    ask(true);
    EXPECT_EQ(phone.opened, "https://questions.example");
    EXPECT_TRUE(voice.Press("THANKS"));
    EXPECT_FALSE(QuestionnaireMgr::GetActiveInfo()) << "the quest is done";
}

// ---- achievements in social services

struct FriendsElsewhere final : GameServices
{
    FriendsElsewhere() { Use(this); }
    ~FriendsElsewhere() override { Use(nullptr); }
    bool IsThere() const override { return true; }
    Outcome<std::vector<Achievement>> Load() override { return known; }
    Outcome<bool> Unlock(const std::string& achievement) override
    {
        unlocked.push_back(achievement);
        return true;
    }
    std::vector<Achievement> known;
    std::vector<std::string> unlocked;
};

struct AchievementTest : PlayerTest
{
    AchievementTest()
    {
        Configure({{"SocialServicesEnabled", "true"}, {"HeroAchievements", "five, ten, fifteen"}});
        SocialServices::Initialize();
    }
    static void Have(int ready, int statues)
    {
        MsgPlayerDataRsp data;
        for (int i = 1; i <= ready + statues; ++i) {
            MemHero hero = NewHero(fmt::format("HC{:03}", i), 1);
            hero.state = i <= ready ? HERO_STATE_READY : HERO_STATE_STATUE;
            data.heroInfo.push_back({.heroInfo = hero});
        }
        Load(data);
        Run(0.1);
    }
    static void Summon(const char* hero)
    {
        Me().Get<HeroMgr>().Summon(hero);
        Run(0.1);
    }
    FriendsElsewhere friends;
};

TEST_F(AchievementTest, TheTenthHeroIsOneAndTheEleventhNone)
{
    Have(9, 2);
    Summon("HC010");
    EXPECT_THAT(friends.unlocked, ElementsAre("ten"));
    Summon("HC011");
    Have(10, 0); // the next log-in
    EXPECT_THAT(friends.unlocked, ElementsAre("ten"));
}

TEST_F(AchievementTest, WhatNobodyHeardIsToldInTheTemple)
{
    struct Connected final : KAccount::ServiceProvider
    {
        bool IsSocialConnected() const override { return true; }
    };
    KAccount::Register(std::make_unique<Connected>());
    friends.known = {{"five", true}, {"ten", false}, {"fifteen", false}, {"of another game", false}};
    Have(12, 0);
    for (int visit = 0; visit < 2; ++visit) ClientContext::Instance().onContextInto(ContextNodeType::HeroTemple);
    Frame();
    EXPECT_THAT(friends.unlocked, ElementsAre("ten"));
}

// ---- translation

TEST(TranslationTest, CodesMatchWholeAndNamesInParts)
{
    MoreSheets::Use({{"GoogleTransMap", ",Country,Code\nl,English,en\nl,French,fr\nl,Brazilian Portuguese,pt\n"
                                        "l,ChineseSimplified,zh-CN\nl,ChineseTraditional,zh-TW\n"}});
    for (const auto& [language, code] : std::map<std::string, std::string>{{"en", "en"},
                                                                           {"pt_BR", "pt"},
                                                                           {"fr", "fr"},
                                                                           {"French", "fr"},
                                                                           {"Portuguese", "pt"},
                                                                           {"zh_TW", "zh-TW"},
                                                                           {"zh_SG", "zh-CN"},
                                                                           {"nc", ""},
                                                                           {"Klingon", ""}})
        EXPECT_EQ(TranslationTarget(language), code) << language;
    EXPECT_FALSE(CanTranslate()) << "nobody has given a key";
    MoreSheets::Use({});
}

// A service that answers, falls silent, and answers again.
struct AskedTranslationTest : PlayerTest
{
    AskedTranslationTest()
    {
        Configure({{"GoogleTransEnable", "true"}, {"GoogleTransAPIKey", "HUSH"}, {"GoogleTransAddress", service.Address("/")}});
        Device::Facts().language = "fr";
    }
    ~AskedTranslationTest() override { Device::Facts().language = m_language; }
    std::string Translated(const std::string& text)
    {
        const Outcome<std::string> answer = Translate(text);
        const double begun = Clock::Real();
        EXPECT_TRUE(Wait("an answer, be it none", [&] { return answer.IsDone(); }));
        took = Clock::Real() - begun;
        return answer.Get();
    }
    bool isSilent = false;
    double took = 0;
    RoughServer service{{{"/language/translate/v2", [this](RoughServer::Client& client, const RoughServer::Request&) {
                              if (isSilent) return client.WaitForGoodbye();
                              client.Answer(R"({"data": {"translations": [{"translatedText": "Bonjour"}]}})");
                          }}}};

private:
    const std::string m_language = Device::Facts().language;
};

TEST_F(AskedTranslationTest, TheSameLineIsAskedForOnce)
{
    EXPECT_EQ(Translated("Good day & hello"), "Bonjour");
    EXPECT_EQ(Translated("Good day & hello"), "Bonjour");
    ASSERT_EQ(service.Requests().size(), 1u);
    EXPECT_THAT(service.Requests()[0].path, testing::EndsWith("&target=fr&q=Good%20day%20%26%20hello"));
}

TEST_F(AskedTranslationTest, SilenceLeavesTheTextAndIsAskedAnew)
{
    const Guard patient = [before = Patience()] { SetPatience(before); };
    SetPatience(1); // otherwise the game's clock waits a minute for the answer
    isSilent = true;
    EXPECT_EQ(Translated("Good day"), "");
    EXPECT_NEAR(took, 5, 0.2);
    isSilent = false;
    EXPECT_EQ(Translated("Good day"), "Bonjour");
}

TEST(InstallCallbackTest, TheSignatureIsMadeOfAllThree)
{
    EXPECT_EQ(DomobMgr::Signature("a", "b", "c"), "900150983CD24FB0D6963F7D28E17F72"); // of "abc"
}

} // namespace
} // namespace kelmor
