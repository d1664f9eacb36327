#include "engine/Device.h"
#include "engine/Preferences.h"
#include "engine/Web.h"
#include "modes/device/InstallCallback.h"
#include "modes/device/NotificationMgr.h"
#include "modes/device/ObbDownloader.h"
#include "modes/device/QuestionnaireMgr.h"
#include "platform/Services.h"
#include "platform/Translation.h"
#include "player/GameSettings.h"
#include "player/PlayerMgr.h"
#include "server/Time.h"
#include "support/GameTest.h"
#include "support/MoreSheets.h"
#include "ui/GameUI.h"

// What the device and others do for the game, with services of the test's own.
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
    bool OpenAddress(const std::string& address) override { return opened = address, canOpen; }
    bool isAllowed = true, canOpen = true;
    std::vector<double> scheduled;
    std::string opened;
};

class DeviceTest : public GameTest
{
protected:
    DeviceTest() { practice::s_saidTime = 1'800'000'000; } // eight in the morning
    ~DeviceTest() override { practice::s_saidTime = 0; }
    Phone phone;
};

TEST_F(DeviceTest, FoodThatIsFullCallsThePlayerBack)
{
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

TEST_F(DeviceTest, ACodeIsTypedInTheOptions)
{
    ASSERT_TRUE(EnterCity());
    GameUI::OpenDialog("Options", PlayerMgr::Instance());
    ASSERT_TRUE(Wait("the options", [] { return GameUI::IsDialogOpened("Options"); }));
    ASSERT_TRUE(Press("OptionsPromoCode"));
    ASSERT_TRUE(Type("input", "firstsnow"));
    ASSERT_TRUE(Press("PromoCodeConfirm"));
    ASSERT_TRUE(Wait("the answer", [&] { return server.Count(MSG_USE_PROMO_CODE_REQ) == 1; }));
    Run(0.5);
    EXPECT_TRUE(GameUI::IsDialogOpened("InputPromoCode"));
    ASSERT_TRUE(Type("input", "lantern"));
    ASSERT_TRUE(Press("PromoCodeConfirm"));
    ASSERT_TRUE(Wait("the gift", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    EXPECT_FALSE(GameUI::IsDialogOpened("InputPromoCode"));
}

TEST_F(DeviceTest, HelpIsAPageOfTheServer)
{
    ASSERT_TRUE(EnterCity());
    UIGameSettings::Current().helpCallBack();
    EXPECT_NE(phone.opened.find("/zendesk/login?sessionid="), std::string::npos);
    const WebRequest page = Fetch(phone.opened);
    ASSERT_TRUE(Wait("the page", [&] { return page.IsDone(); }));
    EXPECT_NE(page.Text().find("<h1>Help"), std::string::npos);
}

TEST(TranslationTest, CodesMatchWholeAndNamesInParts)
{
    MoreSheets::Use({{"GoogleTransMap", ",Country,Code\nl,English,en\nl,French,fr\nl,Brazilian Portuguese,pt\n"}});
    for (const auto& [language, code] : std::map<std::string, std::string>{
             {"en", "en"}, {"pt_BR", "pt"}, {"fr", "fr"}, {"French", "fr"}, {"Portuguese", "pt"}, {"nc", ""}, {"Klingon", ""}})
        EXPECT_EQ(TranslationTarget(language), code) << language;
    EXPECT_FALSE(CanTranslate()) << "nobody has given a key";
    MoreSheets::Use({});
}

TEST(InstallCallbackTest, TheSignatureIsMadeOfAllThree)
{
    EXPECT_EQ(DomobMgr::Signature("a", "b", "c"), "900150983CD24FB0D6963F7D28E17F72"); // of "abc"
}

} // namespace
} // namespace kelmor
