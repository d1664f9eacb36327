#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/Session.h"
#include "config/SheetSource.h"
#include "core/ButtonMgr.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "engine/Screen.h"
#include "engine/ui/UIBackButton.h"
#include "player/CampaignRecords.h"
#include "player/PlayerMgr.h"
#include "support/ScreensTest.h"
#include "support/TestVoice.h"
#include "tutorial/TapEffect.h"
#include "tutorial/overlay/Pointers.h"
#include "ui/Dialog.h"
#include "ui/Notices.h"
#include "ui/TutorialOverlay.h"
#include "ui/hud/GameUICommon.h"
#include "ui/hud/HeroPromo.h"
#include "ui/hud/Indicators.h"

#include <cstdlib>

namespace kelmor
{
namespace
{

using namespace proto;

class HudCity : public Component, public IGameScreen
{
    PLAIN_COMPONENT(HudCity)
};
class HudElsewhere : public Component, public IGameScreen
{
    PLAIN_COMPONENT(HudElsewhere)
};
class HudChat : public Component, public IHudChat
{
    PLAIN_COMPONENT(HudChat)
    void Show(bool value) override { shown = value; }
    bool IsShown() const override { return shown; }
    void SetInfoBar(ChatPosition) override {}
    void ChatTo(const IdNameMapping&) override {}
    void ShowChannel(bool) override {}
    bool shown = false;
};

struct Offers final : Living, IUICommonBuffInfoProvider
{
    std::vector<UICommonBuffInfo> GetBuffs() override
    {
        ++asked;
        return buffs;
    }
    std::vector<UICommonBuffInfo> buffs;
    int asked = 0;
};

class HudTest : public ScreensTest
{
protected:
    HudTest()
    {
        SessionBase::DropAll();
        SetSheetSource(std::make_shared<FolderSheets>(GameFolder() + "/sheets"));
        Configuration().Load("EmporiumUnlock=C1_E3_Elite\n", "locked");
        KUtility::UpdateTime();
        PlayerMgr::Load();
        PlayerMgr::Instance().UpdatePlayer("me");
        Player& player = *PlayerMgr::GetLocalPlayer();
        player.SetName("Ansa");
        player.SetPortrait("icon_player_01");
        player.SetLevel(4);
        player.UpdateResource(ResGoldCurrency, 900);
        Screens().Add<HudCity>("Manor", {.seeThrough = true});
        Screens().Add<HudElsewhere>("Elsewhere");
        GameUICommon::Begin();
        GameUI::SwitchScreen("Manor", false);
        Frame();
        log.clear(); // the game's features ask a server that isn't there
        hud = GameUICommon::Current();
    }
    ~HudTest() override
    {
        for (const HudButton button : {HudButton::Mail, HudButton::Package, HudButton::DailyBuff, HudButton::Settings,
                                       HudButton::Event, HudButton::Questionnaire})
            HudButtons::Of(button) = {};
        SetSheetSource(nullptr);
        SessionBase::DropAll();
    }
    static void Picture(const char* name)
    {
        if (const char* folder = std::getenv("KELMOR_PICTURES")) Screen::Save(std::filesystem::path(folder) / name);
    }
    void Tap(const Component& component)
    {
        component.GetObject().Tell(OnClick_);
        Frame();
        Frame();
    }
    GameUICommon* hud;
};

TEST_F(HudTest, ShowsThePlayerAndNothingThatIsNotThere)
{
    ASSERT_NE(hud, nullptr);
    EXPECT_EQ(hud->panelPlayer->Info().name, "Ansa");
    EXPECT_TRUE(hud->panelPlayer->IsActive());
    EXPECT_EQ(hud->buttons->Button(HudButton::Package), nullptr);
    EXPECT_FALSE(hud->buttonChat->IsActive());

    static int s_pressed;
    s_pressed = 0;
    HudButtons::Of(HudButton::Package) = {.press = [] { ++s_pressed; }};
    HudButtons::Of(HudButton::Mail) = {.press = [] { ++s_pressed; }};
    hud->RefreshButtons();
    UIHudButton* rank = hud->buttons->Button(HudButton::Package);
    ASSERT_NE(rank, nullptr);
    Tap(*rank);
    EXPECT_EQ(s_pressed, 1);

    ASSERT_TRUE(hud->buttonTopRightMenu->IsActive());
    Tap(*hud->buttonTopRightMenu);
    Tap(*hud->buttonTopRightMenu); // it still moves
    Run(0.5);
    EXPECT_TRUE(hud->IsMenuOpen());
    EXPECT_TRUE(hud->menu->Button(HudButton::Mail)->IsActive());
    EXPECT_EQ(UIBackButton::Last(), hud->buttonTopRightMenu->GetObject().Get<UIBackButton>()) << "the back key closes it";
    Tap(*hud->buttonTopRightMenu);
    Run(0.5);
    EXPECT_FALSE(hud->menu->IsActive());
    EXPECT_EQ(UIBackButton::Last(), nullptr);

    GameUI::SwitchScreen("Elsewhere");
    Frame();
    EXPECT_FALSE(hud->panelPlayer->IsActive());
}

TEST_F(HudTest, TellsTheFirstArrivalOnly)
{
    static int s_arrivals;
    s_arrivals = 0;
    GameUICommon::OnFirstArrival().Add([] { ++s_arrivals; });
    hud->GetObject().DestroyNow();
    GameUICommon::Begin();
    for (const char* screen : {"Elsewhere", "Manor", "Elsewhere", "Manor"}) {
        GameUI::SwitchScreen(screen);
        Run(0.5);
    }
    GameUICommon::OnFirstArrival().Clear();
    EXPECT_EQ(s_arrivals, 1);
}

TEST_F(HudTest, FillsTheBarOfTheLastLevel)
{
    Player& player = *PlayerMgr::GetLocalPlayer();
    player.AddExp(std::numeric_limits<int>::max());
    EXPECT_EQ(player.Level(), PlayerMgr::kMostLevels);
    Run(2);
    EXPECT_EQ(hud->panelPlayer->ExpShare(), 1);
    player.SetExp(0);
    player.AddExp(PlayerMgr::GetLevelStaticInfo(1).exp / 2);
    Frame();
    Frame();
    EXPECT_NEAR(hud->panelPlayer->ExpShare(), 0.5f, 0.05f);
}

TEST_F(HudTest, ANewLevelRunsTheBarPastItsEnd)
{
    UIPlayerInfoPanel& panel = *hud->panelPlayer;
    panel.SetInfo({.name = "Ansa", .level = 3, .expCurrent = 80, .expTotal = 100, .playerID = "b"});
    panel.SetInfo({.name = "Ansa", .level = 4, .expCurrent = 30, .expTotal = 100, .playerID = "b"});
    Run(0.3);
    EXPECT_GT(panel.ExpShare(), 0.8f);
    EXPECT_EQ(panel.ShownLevel(), 3);
    Run(1.5);
    EXPECT_NEAR(panel.ExpShare(), 0.3f, 0.001f);
    EXPECT_EQ(panel.ShownLevel(), 4);
}

TEST_F(HudTest, TouchesOnlyTheBuffsThatHaveChanged)
{
    Offers offers;
    offers.buffs = {{.Id = "gold", .icon = "icon_buff_gold", .leftTime = 600, .locDesc = "BUFF/GOLD"},
                    {.Id = "refused", .icon = "icon_buff_gold", .leftTime = 0},
                    {.Id = "food", .icon = "icon_buff_food", .leftTime = 70, .locDesc = "BUFF/FOOD"}};
    hud->SetCommonBuff(&offers);
    Frame();
    const UICommonBuffPanel& bar = *hud->commonBuffPanel;
    ASSERT_EQ(bar.Items().size(), 2u) << "one that has ended makes nothing";
    EXPECT_EQ(bar.GetObject().Children().size(), 2u);
    Picture("hud.png");

    const std::size_t objects = Object::Count();
    for (int second = 1; second <= 60; ++second) {
        Run(1);
        for (UICommonBuffInfo& info : offers.buffs) info.leftTime -= info.leftTime > 0;
        offers.OnBuffInfoUpdate();
    }
    EXPECT_EQ(Object::Count(), objects);
    EXPECT_EQ(bar.Items()[1]->Info().leftTime, 70) << "it was never filled again";

    offers.buffs.pop_back();
    Run(10.5); // the food boost ends, and the bar asks by itself
    ASSERT_EQ(bar.Items().size(), 1u);
    EXPECT_EQ(bar.Items()[0]->Info().Id, "gold");

    Input::Press(0, root->ToScreen(WidgetBounds(bar.Items()[0]->GetObject(), root->GetObject()).Center()));
    Frame();
    ASSERT_NE(Tips::Shown(), nullptr);
    Picture("bufftip.png");
    Run(0.5);
    Input::Release(0);
    Frame();
    EXPECT_EQ(Tips::Shown(), nullptr);

    hud->GetObject().DestroyNow();
    const int asked = offers.asked;
    offers.OnBuffInfoUpdate();
    EXPECT_EQ(offers.asked, asked) << "a bar that is gone hears nothing";
}

// The provider uses the server's clock, which may be a little late.
TEST_F(HudTest, ABuffGoesEvenIfItLastsLongerThanThought)
{
    Offers offers;
    offers.buffs = {{.Id = "food", .icon = "icon_buff_food", .leftTime = 10}};
    hud->SetCommonBuff(&offers);
    offers.buffs[0].leftTime = 2;
    Run(10.5);
    EXPECT_EQ(hud->commonBuffPanel->Items().size(), 1u);
    offers.buffs.clear();
    Run(2.5);
    EXPECT_TRUE(hud->commonBuffPanel->Items().empty());
}

TEST_F(HudTest, ASecondPressSwapsTheTip)
{
    std::string events;
    GameUI::OnTipsOpen.Add([&] { events += "+"; });
    GameUI::OnTipsClosed.Add([&] { events += "-"; });
    const auto indicators = hud->resPanel->GetObject().GetAllBelow<UIResourceIndicator>();
    ASSERT_EQ(indicators.size(), 3u);
    const auto title = [] { return dynamic_cast<UIPopLootCommonPanel&>(*Tips::Shown()).labelTitle->GetText(); };
    const auto press = [&](int finger, const UIWidget& widget) {
        Input::Press(finger, root->ToScreen(WidgetBounds(widget.GetObject(), root->GetObject()).Center()));
        Run(0.5);
    };
    press(0, *indicators[0]);
    ASSERT_NE(Tips::Shown(), nullptr);
    EXPECT_EQ(title(), "Food");
    Picture("tip.png");
    press(1, *indicators[1]);
    EXPECT_EQ(title(), "Gold");
    EXPECT_EQ(events, "+-+");
    GameUI::SwitchScreen("Elsewhere");
    EXPECT_EQ(Tips::Shown(), nullptr) << "another screen ends it";
    EXPECT_EQ(events, "+-+-");
    for (const int finger : {0, 1}) Input::Release(finger);
    Frame();
    EXPECT_EQ(events, "+-+-");
    GameUI::OnTipsOpen.Clear();
    GameUI::OnTipsClosed.Clear();
}

TEST_F(HudTest, APressOnAnOfferLeadsToIt)
{
    static std::string s_calls;
    s_calls.clear();
    Offers offers;
    offers.buffs = {{.Id = "sale",
                     .icon = "icon_gem_package",
                     .leftTime = -1,
                     .enterCallback = [](const std::string& id) { s_calls += id; },
                     .onClickCallback = [] { s_calls += "!"; }}};
    hud->SetCommonPromotion(&offers);
    Tap(*hud->commonPromotionPanel->Items().at(0));
    EXPECT_EQ(s_calls, "sale!");
}

TEST_F(HudTest, ButtonsWaitForWhatUnlocksThem)
{
    static float s_left;
    s_left = 0;
    HudButtons::Of(HudButton::DailyBuff) = {.press = [] {}, .secondsLeft = [] { return s_left; }};
    const auto button = [this] {
        hud->RefreshButtons();
        return hud->buttons->Button(HudButton::DailyBuff);
    };
    EXPECT_EQ(button(), nullptr);
    Configuration().Load("DailyBuffEnable=true\nDailyBuffUnlock=C1_E1\n", "test");
    EXPECT_EQ(button(), nullptr);
    PlayerMgr::GetLocalPlayer()->Get<CampaignRecords>().UpdateCampaignHistory({.name = "C1_E1", .score = 1});
    ASSERT_NE(button(), nullptr);
    EXPECT_TRUE(button()->IsClickable());
    s_left = 600;
    EXPECT_FALSE(button()->IsClickable()) << "it runs";
    HudButtons::Of(HudButton::Mail) = {.press = [] {}};
    hud->RefreshButtons();
    Tap(*hud->buttonTopRightMenu);
    Run(0.5);
    constexpr float kAround = 6; // the menu's ground is larger than its buttons
    EXPECT_GE(BoundsOf(*button()->GetObject().Child("time")->Get<UIWidget>()).bottom,
              BoundsOf(*hud->menu->Button(HudButton::Mail)).top + kAround)
        << "the open menu doesn't cover the time";
    s_left = -1;
    EXPECT_EQ(button(), nullptr) << "it has ended: the server says when there is another";
}

TEST_F(HudTest, WhoComesLaterHasAPlaceOfHisOwn)
{
    HudButtons::Of(HudButton::Package) = {.press = [] {}};
    hud->RefreshButtons();
    Run(0.1);
    HudButtons::Of(HudButton::Questionnaire) = {.press = [] {}};
    hud->RefreshButtons();
    Run(0.1);
    const UIHudButton *package = hud->buttons->Button(HudButton::Package),
                      *asks = hud->buttons->Button(HudButton::Questionnaire);
    ASSERT_TRUE(package && asks);
    EXPECT_NE(package->GetObject().LocalPosition().x, asks->GetObject().LocalPosition().x);
}

TEST_F(HudTest, OpensTheTvWhereThereIsOne)
{
    Screens().Add<HudElsewhere>("ScreenTV");
    Configuration().Load("TVUnlock=C1_E1", "road");
    PlayerMgr::GetLocalPlayer()->Get<CampaignRecords>().UpdateCampaignHistory({.name = "C1_E1", .score = 1});
    GameUI::SwitchScreen("Manor", false);
    hud->RefreshButtons();
    UIHudButton* tv = hud->buttons->Button(HudButton::Tv);
    ASSERT_NE(tv, nullptr);
    Run(0.1);
    EXPECT_TRUE(Notices::Has("Tv")) << "nobody has looked yet";

    TestVoice voice;
    Configuration().Load("TVEnable=false", "test");
    Tap(*tv);
    EXPECT_EQ(voice.toasts, std::vector<std::string>{"Coming soon..."});
    EXPECT_EQ(GameUI::CurrentScreen(), "Manor");
    Configuration().Load("TVEnable=true", "test");
    Tap(*tv);
    EXPECT_EQ(GameUI::CurrentScreen(), "ScreenTV");
    EXPECT_FALSE(Notices::Has("Tv"));
}

TEST_F(HudTest, OffersEventsWhileOneRunsForThePlayer)
{
    static std::vector<HudEvent> s_events;
    HudButtons::Of(HudButton::Event) = {.press = [] {}};
    HudButtons::s_events = [] { return s_events; };
    Configuration().Load("ShowEventButton=C1_E1", "test");
    PlayerMgr::GetLocalPlayer()->Get<CampaignRecords>().UpdateCampaignHistory({.name = "C1_E1", .score = 1});
    PlayerMgr::Instance().syntheticEvents.try_emplace("harvest");
    const auto isShown = [this](std::vector<HudEvent> events) {
        s_events = std::move(events);
        hud->RefreshButtons();
        return hud->buttons->Button(HudButton::Event) != nullptr;
    };
    EXPECT_FALSE(isShown({}));
    EXPECT_FALSE(isShown({{"harvest", false}, {"sale", true}})) << "one is over, the other for somebody else";
    EXPECT_TRUE(isShown({{"sale", true}, {"harvest", true}}));
    Configuration().Load("ShowEventButton=", "test");
    EXPECT_FALSE(isShown(s_events));
    HudButtons::s_events = nullptr;
}

class Overlay : public Component, public TutorialOverlay
{
    PLAIN_COMPONENT(Overlay)
    void BasicEnableOpMask(Vec2, Vec2 size, ArrowType, const Callback<>&) override
    {
        isMasked = true;
        hole = size;
    }
    void HideOpMask(float delay) override { Later(delay, &Self::Unmask); }
    bool HasOpMask() const override { return isMasked; }
    void Unmask() { isMasked = false; }
    Object* CreateTapEffect() override { return &Object::Make("tap", &GetObject()); }
    bool isMasked = false;
    Vec2 hole{0};
};

TEST_F(HudTest, AFingerTapsUntilItIsEnded)
{
    using namespace TutorialUtility;
    EXPECT_FALSE(CreateLoopTapEffect({1, 2, 0})) << "there is no overlay yet";
    EndTapEffect({});
    TutorialOverlay::SetCurrent(Ref<TutorialOverlay>(Object::Make("overlay").Add<Overlay>()));
    const Ref<Object> finger = CreateLoopTapEffect({1, 2, 0});
    ASSERT_TRUE(finger);
    EXPECT_EQ(finger->LocalPosition(), Vec3(1, 2, 0));
    EndTapEffect(finger);
    EXPECT_FALSE(finger);
}

TEST_F(HudTest, NothingDistractsFromTheTutorial)
{
    EXPECT_FALSE(TutorialOverlay::IsOpMasked());
    EXPECT_EQ(Count(LogKind::Error), 0);
    EXPECT_TRUE(TutorialOverlay::Current().IsTextHidden());
    EXPECT_EQ(log.back().text, "Tutorial panel not set");

    Screens().Add<HudElsewhere>("Campaign");
    HudButtons::Of(HudButton::Settings) = {.press = [] {}};
    hud->RefreshButtons();
    const auto has = [this](HudButton button) { return hud->menu->Button(button) != nullptr; };
    EXPECT_TRUE(has(HudButton::Settings));
    Overlay& overlay = Object::Make("overlay").Add<Overlay>();
    TutorialOverlay::SetCurrent(Ref<TutorialOverlay>(overlay));
    TutorialOverlay::EnableOpMask(Box::Around({100, 50}, {80, 40}));
    EXPECT_EQ(overlay.hole, Vec2(80, 40));
    hud->RefreshButtons();
    EXPECT_FALSE(has(HudButton::Settings));
    TutorialOverlay::DisableOpMask(false);
    Run(0.9);
    EXPECT_FALSE(has(HudButton::Settings)) << "the mask still takes hasty taps";
    Run(0.2);
    EXPECT_TRUE(has(HudButton::Settings));
}

TEST_F(HudTest, AskingWhetherTheWayBackIsOpenPressesNothing)
{
    auto& back = Object::Make("back").Add<UIBackButton>();
    back.GetObject().GetOrAdd<UIButton>().SetName("BackFromHere");
    TutorialOverlay::SetCurrent(Ref<TutorialOverlay>(Object::Make("overlay").Add<Overlay>()));
    std::vector<std::string> pressed;
    ButtonMgr::OnActivated().Add([&](const std::string& button) { pressed.push_back(button); });
    EXPECT_TRUE(TutorialOverlay::MayGoBack(back));
    ButtonMgr::SetButtonEnable("BackFromHere", false);
    EXPECT_FALSE(TutorialOverlay::MayGoBack(back));
    EXPECT_TRUE(pressed.empty());
    ButtonMgr::OnActivated().Clear();
}

class PromoDialog : public Dialog<HeroPromoBaseData>
{
    PLAIN_COMPONENT(PromoDialog)
    void Fill(const HeroPromoBaseData& info) override { shown.push_back(info.iconPath); }
    static inline std::vector<std::string> shown;
};

TEST_F(HudTest, GreetsWithEachOfferOnce)
{
    static std::int64_t s_phase;
    s_phase = 1;
    PromoDialog::shown.clear();
    Configuration().Load("PromoEventEnable=true\nPromoEventTheme={0}_{1}\nPromoEventIcon_2=Fire\n", "test");
    Dialogs().Add<PromoDialog>("HeroesPromoDialog");
    HeroPromo::s_miniEvent = [] { return HeroPromo::MiniEvent{.isActive = true, .startTime = 77, .currentPhase = s_phase}; };
    for (const int phase : {1, 1, 2, 2}) {
        s_phase = phase;
        HeroPromo::Check();
        Run(0.5);
        GameUI::CloseDialog("HeroesPromoDialog");
        Run(0.5);
    }
    HeroPromo::s_miniEvent = nullptr;
    EXPECT_EQ(PromoDialog::shown, std::vector<std::string>({"Wind_4", "Fire"}));
    EXPECT_EQ(Preferences::GetText("PromoEvent"), "77_2:true");
    for (const char* broken : {"77_2", "77_2:true:", "77_2:"}) {
        Preferences::SetText("PromoEvent", broken);
        EXPECT_FALSE(HeroPromo::GetNotifyFromPlayerPrefs("PromoEvent", "77_2")) << broken;
    }
    EXPECT_TRUE(HeroPromo::GetNotifyFromPlayerPrefs("", "77_2"));
}

TEST_F(HudTest, IndicatorsLookAfterThemselves)
{
    Player& player = *PlayerMgr::GetLocalPlayer();
    const auto make = [this]<class T>(std::type_identity<T>) -> T& {
        return Object::Make("number", &root->GetObject()).Add<T>();
    };
    auto& gold = make(std::type_identity<ResourceIndicator>());
    auto& experience = make(std::type_identity<ExpIndicator>());
    Frame();
    Run(1);
    EXPECT_EQ(gold.GetText(), "900");
    EXPECT_EQ(experience.GetText(), "Exp." + std::to_string(player.Exp()));
    EXPECT_EQ(gold.Tint(), kWhite);
    player.UpdateResource(ResGoldCurrency, 400);
    Run(0.2);
    EXPECT_EQ(gold.GetText(), "400");
    EXPECT_GT(gold.GetObject().LocalScale().x, 1.2f);
    EXPECT_LT(gold.Tint().g, 0.5f) << "red: it fell";
    Run(0.5);
    EXPECT_EQ(gold.GetObject().LocalScale().x, 1);
    EXPECT_EQ(gold.Tint(), kWhite);
}

TEST_F(HudTest, KeepsTheChatClosedWhereItIsForbidden)
{
    HudChat& chat = Object::Make("chat").Add<HudChat>();
    hud->SetChat(&chat);
    EXPECT_TRUE(hud->buttonChat->IsActive());
    hud->ForbidShowChatPanel(true);
    hud->SetChatPanel(true);
    EXPECT_FALSE(chat.shown);
    EXPECT_TRUE(hud->buttonChat->IsActive());
    hud->ForbidShowChatPanel(false);
    Tap(*hud->buttonChat);
    EXPECT_TRUE(chat.shown);
    EXPECT_FALSE(hud->buttonChat->IsActive());
    GameUI::s_manorInit = true;
    GameUI::OpenDialog("Rule");
    GameUI::s_manorInit = false;
    EXPECT_FALSE(chat.shown) << "whatever opens takes its place";
    hud->SetChatPanel(true);
    TutorialOverlay::FullScreenOpMask();
    EXPECT_FALSE(chat.shown) << "it would cover the lesson";
}

} // namespace
} // namespace kelmor
