#include "app/OnlyTap.h"
#include "collection/chests/GameScreenChestOpen.h"
#include "collection/heroscreen/HeroSnapshot.h"
#include "core/Nodes.h"
#include "modes/fortune/GameScreenFortuneTeller.h"
#include "player/PlayerMgr.h"
#include "player/UserMgr.h"
#include "social/chat/ChatDialogs.h"
#include "social/chat/ChatMgr.h"
#include "support/GameTest.h"
#include "ui/GameUI.h"
#include "ui/options/GameDialogOptions.h"

namespace kelmor
{
using namespace proto;
namespace
{

struct ClosedEarlyTest : GameTest
{
    ClosedEarlyTest()
    {
        settings["UserName"] = "practice";
        server.With("practice", [](practice::Player& player) {
            player.Give({{.thing = GameItem, .count = 10, .key = "Shard_HC001_FLAME"},
                         {.thing = GameItem, .count = 10, .key = "ChestSilverKey"}});
        });
    }
    void Open(ContextNodeType place, const std::string& screen)
    {
        ASSERT_TRUE(SwitchIn(place));
        ASSERT_TRUE(Reach(screen));
    }
    // Without waiting until it may be tapped.
    static void TapAtOnce(const std::string& name)
    {
        for (const UIView::Shown& shown : UIView::All()) {
            const auto* button = dynamic_cast<const UIButton*>(shown.widget);
            if (shown.widget->GetObject().Name() != name && (!button || button->GetText() != name)) continue;
            const auto place = UITouch::PlaceOf(shown);
            if (!place) continue;
            Input::Press(0, *place);
            Input::Release(0);
            return Frame();
        }
    }
};

// The player asks for something and leaves before the answer or before it has been shown. It happens all the same.
TEST_F(ClosedEarlyTest, WhatWasAskedHappens)
{
    struct Case
    {
        const char* request; // answered late
        std::function<void()> ask, leave;
        std::function<bool()> hasHappened;
    };
    const auto isOpen = [](const char* dialog) { return [dialog] { return GameUI::IsDialogOpened(dialog); }; };
    const auto goHome = [] { ASSERT_TRUE(SwitchTo(ContextNodeType::Manor)); };
    const Case cases[] = {
        {"MSG_CHANGE_WORLD_CHANNEL_REQ",
         [] {
             GameDialogChatOptions::Open();
             ASSERT_TRUE(Press("ChatChannels"));
             ASSERT_TRUE(Press("Channel 2 – busy"));
             TapAtOnce("Channel 2 – busy");
         },
         [] { GameDialogChatOptions::Close(); }, [] { return ChatMgr::WorldChannel() == 2; }},
        {"MSG_OPEN_CHEST_REQ",
         [this] {
             GameScreenChest::FocusInBegin("Silver");
             Open(ContextNodeType::ChestRoom, "Chest");
             Run(1);
             ASSERT_TRUE(Press("buttonBatchOpen"));
         },
         [] {
             for (int i = 0; i < 40; ++i, Run(0.1)) TapAtOnce("GameGemCurrency");
         },
         [] {
             TapOnlyButton();
             const auto screens = Object::FindAll<GameScreenChestOpen>();
             return !screens.empty() && screens.front()->Appeared() == 10 && !screens.front()->IsRevealing();
         }},
        {"MSG_DAILY_REWARD_REQ",
         [this] {
             ASSERT_TRUE(Press("DailyLogin"));
             ASSERT_TRUE(Reach("DailyReward"));
         },
         goHome, isOpen("GameThingGains")},
        {"MSG_FORTUNE_TELLER_DOREWARD_REQ",
         [this] {
             Open(ContextNodeType::FortuneTeller, "FortuneTeller");
             ASSERT_TRUE(Wait("the deal", [] { return !Object::FindAll<GameScreenFortuneTeller>().front()->IsInPlay(); }));
             ASSERT_TRUE(Press("btnFree"));
         },
         goHome, isOpen("GameThingGains")},
        {"MSG_SHARD_UNLOCK_SCROLL_REQ",
         [this] {
             Open(ContextNodeType::HeroTempleSelect, "Hero");
             ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero("HC001"));
             ASSERT_TRUE(Press("tabAwakening"));
             Run(1);
             ASSERT_TRUE(Press("btnUnlock"));
         },
         goHome, isOpen("UnlockScroll")},
        {"MSG_PLAYER_UPDATE_TIME_ZONE_REQ",
         [] {
             GameUI::OpenDialog("Options", PlayerMgr::Instance());
             Run(1);
             const auto berlin = std::ranges::find(PlayerMgr::GetTimeZoneList(), 3600, &ResTimeZoneInfo::timeZoneOffset);
             Object::FindAll<GameDialogOptions>().front()->GetObject().Tell(HandleTimeZoneSelect_, *berlin);
         },
         [] { ASSERT_TRUE(Press("btnSettingsClose")); }, [] { return UserMgr::TimeZone() == 3600; }},
    };
    ASSERT_TRUE(EnterCity());
    for (const Case& one : cases) {
        SCOPED_TRACE(one.request);
        server.Next({.on = one.request, .delay = 3});
        one.ask();
        EXPECT_FALSE(one.hasHappened());
        one.leave();
        EXPECT_TRUE(Wait("the answer", one.hasHappened, 60));
        for (; GameUI::IsAnyDialogOpened(); Run(0.5)) PressKey(Key::Back);
        ASSERT_TRUE(SwitchTo(ContextNodeType::Manor));
        ASSERT_TRUE(Reach("Manor"));
    }
    EXPECT_EQ(server.Count(MSG_CHANGE_WORLD_CHANNEL_REQ), 1);
}

} // namespace
} // namespace kelmor
