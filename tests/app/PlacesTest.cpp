#include "app/BackKey.h"
#include "app/OnlyTap.h"
#include "core/Nodes.h"
#include "engine/Numbers.h"
#include "engine/ui/UIDialogCard.h"
#include "modes/city/BuildingBehavior.h"
#include "platform/Sound.h"
#include "player/PlayerMgr.h"
#include "player/Price.h"
#include "social/Rankings.h"
#include "support/GameTest.h"
#include "ui/GameUI.h"
#include "ui/Things.h"
#include "ui/TutorialOverlay.h"
#include "ui/hud/HudButtons.h"

#include <gmock/gmock.h>

namespace kelmor
{
namespace
{

using PlacesTest = GameTest;

TEST_F(PlacesTest, TheBackKeyLeadsOutOfWhateverCanBeEntered)
{
    ASSERT_TRUE(EnterCity());
    for (const EnumEntry& place : EnumEntries<ContextNodeType>()) {
        SCOPED_TRACE(place.name);
        const auto kind = ContextNodeType(place.value);
        if (kind == ContextNodeType::Manor || kind == ContextNodeType::Battle) continue; // there only the server leads
        if (!SwitchIn(kind)) continue; // not built yet, or closed to a new player
        Run(3);
        for (int i = 0; i < 10 && GameUI::CurrentScreen() != "Manor"; ++i) {
            PressKey(Key::Back);
            for (int frame = 0; frame < 60; ++frame, Frame())
                if (GameUI::IsAnyDialogOpened()) TapOnlyButton(); // confirms the question
        }
        ASSERT_TRUE(Reach("Manor"));
        EXPECT_FALSE(ClientContext::Instance().CanSwitchOutOther());
    }
}

// A panel that opens on a screen has a way back of its own.
TEST_F(PlacesTest, TheBackKeyClosesOnlyWhatIsOnTop)
{
    struct Panel
    {
        ContextNodeType place;
        std::vector<const char*> way;
        const char* name;
    };
    using enum ContextNodeType;
    const Panel kPanels[]{{HeroTempleSelect, {"tabSkill", "buttonPreview"}, "abilityWindow"},
                          {HeroTempleSelect, {"buttonHeroSkin"}, "heroSkinGrid"},
                          {HeroTempleSelect, {"tabRunes", "btnBackToMenu"}, "gridMenus"},
                          {HeroTempleSelect, {"tabRunes", "btnBackToMenu", "UIRuneMenuItem"}, "btnBackToMenu"}, // of the set
                          {HeroTemple, {"buttonToggleSort"}, "sortPanel"},
                          {ItemManage, {"tabRunes", "btnSelect"}, "btnDeSelect"},
                          {PlayerCenter, {"btnSettings", "btnTimeZone"}, "timeZoneListPanel"},
                          {PlayerCenter, {"btnSettings", "btnLanguage"}, "languageListPanel"}};
    settings["UserName"] = "practice";
    ASSERT_TRUE(EnterCity());
    for (const Panel& panel : kPanels) {
        SCOPED_TRACE(panel.name);
        ASSERT_TRUE(SwitchTo(Manor));
        ASSERT_TRUE(Reach("Manor"));
        ASSERT_TRUE(SwitchIn(panel.place));
        Run(1);
        for (const char* button : panel.way) ASSERT_TRUE(Press(button));
        ASSERT_TRUE(Object::Find(panel.name));
        const std::string screen = GameUI::CurrentScreen(), dialog = GameUI::GetCurDialogName();
        PressKey(Key::Back);
        Run(0.5);
        EXPECT_FALSE(Object::Find(panel.name));
        EXPECT_EQ(GameUI::CurrentScreen(), screen);
        EXPECT_EQ(GameUI::GetCurDialogName(), dialog);
        if (!dialog.empty()) GameUI::CloseDialog(dialog);
    }
}

// A window that leads to another place, to the chat or to another window never covers it.
TEST_F(PlacesTest, NothingIsInFrontOfTheGoal)
{
    struct Way
    {
        const char* window;
        std::vector<const char*> buttons; // none: to more gems
        const char *seen, *seenAfterBack; // can be tapped
    };
    const Way kWays[]{{"InventoryCraft", {"ItemInfo", "buttonLink"}, "btnEnterBattle", "buttonLink"},
                      {"InventoryCraft", {"ItemInfo", "buttonRaid"}, "RaidCampaign", "buttonCraft"},
                      {"PromotionRankItem", {"Buy_offer_relics", "buttonConfirm"}, "tabGems", "tabMain"},
                      {"RuneStatsRoll", {"btnGemRoll", "buttonConfirm"}, "tabGems", "tabMain"},
                      {"PurchaseEvent", {"btnClaim"}, "tabGems", "tabMain"},
                      {"RankingToc", {"UIPowerRankingListItem", "buttonChat"}, "tabPrivate", "tabPrivate"},
                      {"RunePreset", {}, "tabGems", "tabMain"},
                      {"PlayerEditor", {}, "tabGems", "tabMain"},
                      {"SalePromotion", {}, "tabGems", "tabMain"},
                      {"TroopPowerUp", {}, "tabGems", "tabMain"}};
    settings["UserName"] = "practice";
    server.With("practice", [](practice::Player& me) {
        auto& data = me.Change<proto::MSG_PLAYER_DATA_RSP>();
        data.gemCurrency = 0;
        for (proto::CampaignRecord& record : data.campaignHistory) record.score = 100;
    });
    ASSERT_TRUE(EnterCity());
    for (const Way& way : kWays) {
        SCOPED_TRACE(way.window);
        ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
        ASSERT_TRUE(Reach("Hero"));
        const auto& window = **std::ranges::find(Dialogs::All(), way.window, [](const auto& dialog) { return dialog->name; });
        if (window.sample)
            window.sample();
        else if (!ShowRanking(window.name))
            GameUI::OpenDialog(window.name);
        for (const char* button : way.buttons) ASSERT_TRUE(Press(button));
        if (way.buttons.empty()) {
            Run(1);
            OnMoreWanted()({proto::GameGemCurrency}, "");
        }
        ASSERT_TRUE(Wait(way.seen, [&] { return CanPress(way.seen); }, 30));
        Run(1);
        EXPECT_FALSE(BackKey::ShouldPromptToQuit());
        PressKey(Key::Back);
        EXPECT_TRUE(Wait(way.seenAfterBack, [&] { return CanPress(way.seenAfterBack); }, 30));
        for (int i = 0; i < 5 && GameUI::CurrentScreen() != "Manor"; ++i) {
            EXPECT_FALSE(BackKey::ShouldPromptToQuit());
            PressKey(Key::Back);
            Run(2);
        }
        ASSERT_TRUE(Reach("Manor"));
    }
}

TEST_F(PlacesTest, ATabIsStillOpenAfterAVisitToTheStore)
{
    struct Visit
    {
        ContextNodeType place;
        const char *tab, *store; // buttons
    };
    using enum ContextNodeType;
    settings["UserName"] = "practice";
    ASSERT_TRUE(EnterCity());
    for (const Visit& visit : {Visit{Emporium, "tabSkins", "EmporiumItemStore"}, {AutoChessMain, "tab3", "btnShop"}}) {
        SCOPED_TRACE(visit.tab);
        ASSERT_TRUE(SwitchIn(visit.place));
        Run(2);
        const std::string screen = GameUI::CurrentScreen();
        ASSERT_TRUE(Press(visit.tab));
        ASSERT_TRUE(Press(visit.store));
        ASSERT_TRUE(Reach("Store"));
        OnMoreWanted()({proto::GameGemCurrency}, ""); // the "+" beside the gems
        ASSERT_TRUE(Reach("Emporium"));
        Run(2);
        PressKey(Key::Back);
        ASSERT_TRUE(Reach("Store"));
        PressKey(Key::Back);
        ASSERT_TRUE(Reach(screen));
        Run(2);
        EXPECT_TRUE(Object::Find(visit.tab)->Get<UIToggle>()->IsOn());
        ASSERT_TRUE(SwitchTo(Manor));
        ASSERT_TRUE(Reach("Manor"));
    }
}

struct Ears final : SoundPlayer
{
    ~Ears() override { s_current = before; }
    void PlayUISound(std::string_view name) override { heard.emplace_back(name); }
    std::vector<std::string> heard;
    SoundPlayer* before = std::exchange(s_current, this);
};

// A tap that does nothing is silent, and no tap is heard twice.
TEST_F(PlacesTest, EachTapThatDoesSomethingIsHeardOnce)
{
    ASSERT_TRUE(EnterCity());
    Ears ears;
    const UIRoot& root = *GameUI::PrimaryUI();
    const auto tap = [&](Vec2 pixel) {
        Run(1);
        ears.heard.clear();
        Tap(pixel);
        return ears.heard.size();
    };
    const Vec2 aside = root.ToScreen({-root.ActiveWidth() / 2 + 40, 0});

    const auto answer = Ask("Leave?", "The city will wait.");
    EXPECT_EQ(tap(aside), 0u) << "beside a question";
    PressKey(Key::Back);
    Run(0.5);
    ShowGains({.things = {{.thing = proto::GameGemCurrency, .count = 1}}});
    EXPECT_EQ(tap(aside), 1u) << "closes the window";

    TutorialOverlay::EnableOpMask(Box::Around(Vec2(0), Vec2(100)));
    EXPECT_EQ(tap(aside), 0u) << "the lesson waits for another tap";
    TutorialOverlay::DisableOpMask(true);
    Run(1);
    TutorialOverlay::Current().Tell({.content = "TUTORIAL/TOTHEROAD"});
    EXPECT_EQ(tap(aside), 1u) << "the text goes on";

    GameUI::OpenDialog("Options", PlayerMgr::Instance());
    Run(1);
    ears.heard.clear();
    ASSERT_TRUE(Press("caption_building_name"));
    EXPECT_THAT(ears.heard, testing::ElementsAre("toggle_click"));
}

TEST_F(PlacesTest, AWindowClosesAtATapBesideItAndNotAtOneOnIt)
{
    settings["UserName"] = "practice";
    ASSERT_TRUE(EnterCity());
    const auto isOpen = [](const std::string& window) { return GameUI::IsDialogOpened(window); };
    int seen = 0;
    for (const auto& window : Dialogs::All()) {
        const bool closes = std::ranges::any_of(
            window->type->handlers, [](const HandlerInfo& handler) { return handler.message == OnTapOutside_.Number(); });
        if (!closes || !window->sample || window->prefab.empty()) continue;
        SCOPED_TRACE(window->name);
        window->sample();
        if (!Wait("the window", [&] { return isOpen(window->name) && GameUI::IsIdle(); })) continue; // only shown elsewhere
        Run(1);
        const Object* frame = GameUI::Objects()->TopDialog();
        const auto* card = frame->GetBelow<UIDialogCard>();
        if (card && card->IsTouchable()) {
            const Box box = UIView::VisibleBox(*card);
            const UIRoot* root = UIRoot::Above(*frame);
            Tap(root->ToScreen({box.left + 6, box.top - 6})); // far from all buttons
            Run(0.5);
            EXPECT_TRUE(isOpen(window->name));
            Tap(root->ToScreen({box.left - 30, box.bottom + 20}));
            Run(0.5);
            EXPECT_FALSE(isOpen(window->name));
            ++seen;
        }
        GameUI::CloseDialog(window->name);
        Run(0.5);
    }
    EXPECT_GT(seen, 20);
}

// The player's panel and all buildings except the courtyard open a screen.
TEST_F(PlacesTest, TheCastleAndOnesOwnFaceAnswer)
{
    server.With("player", [](practice::Player& me) {
        for (const char* node : {"C1_E1_Normal", "C1_E2_Normal"})
            me.Change<proto::MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = node, .score = 90});
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(Press("panelPlayer"));
    ASSERT_TRUE(Reach("PlayerCenter"));
    PressKey(Key::Back);
    ASSERT_TRUE(Reach("Manor"));
    for (int type = proto::BUILDING_CASTLE; type < proto::BUILDING_END; ++type)
        EXPECT_EQ(BuildingBehavior::LeadsSomewhere(proto::BuildingType(type)), type != proto::BUILDING_COURTYARD)
            << EnumName(proto::BuildingType(type));
    BuildingBehavior::Instance().OpenBuildingScreen(proto::BUILDING_CASTLE, "", true);
    ASSERT_TRUE(Reach("Quest"));
}

TEST_F(PlacesTest, TheMapsWayBackIsNoWayOutOfTheGame)
{
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(SwitchIn(ContextNodeType::Campaign));
    ASSERT_TRUE(Reach("Campaign"));
    EXPECT_FALSE(BackKey::ShouldPromptToQuit());
    PressKey(Key::Back);
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_TRUE(BackKey::ShouldPromptToQuit());
}

TEST_F(PlacesTest, AFeaturesButtonCanBeReachedFromTheCity)
{
    static int s_presses;
    s_presses = 0;
    int gems = 0;
    server.With("player", [&](practice::Player& me) {
        me.Give({{.thing = proto::GameGemCurrency, .count = 50}});
        gems = me.Get<proto::MSG_PLAYER_DATA_RSP>().gemCurrency;
    });
    ASSERT_TRUE(EnterCity());
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->GemCurrency(), gems);
    const HudEntry usual = std::exchange(HudButtons::Of(HudButton::Forum), {.press = [] { ++s_presses; }});
    EXPECT_TRUE(Press("buttonTopRightMenu"));
    EXPECT_TRUE(Press("Forum"));
    Run(0.5);
    EXPECT_EQ(s_presses, 1);
    HudButtons::Of(HudButton::Forum) = usual;
}

} // namespace
} // namespace kelmor
