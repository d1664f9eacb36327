#include "config/Configurations.h"
#include "player/PlayerMgr.h"
#include "support/ScreensTest.h"
#include "ui/GainsDialog.h"

namespace kelmor
{
namespace
{

using GainsTest = ScreensTest;

TEST_F(GainsTest, AMissionsBestLiesInAChestThatOpensFirst)
{
    for (const bool isSpecial : {false, true}) {
        const Outcome<bool> seen =
            ShowGains({.things = {{.thing = proto::GameGoldCurrency, .count = 5, .context = isSpecial ? "Special" : ""}}});
        ASSERT_TRUE(Wait("the dialog", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
        auto& dialog = *Object::FindAll<DialogGameThingGainsNew>().front();
        EXPECT_EQ(dialog.displayViewer->IsActive(), isSpecial);
        EXPECT_EQ(dialog.rewards->IsActive(), !isSpecial);
        if (isSpecial) {
            Run(1.8);
            EXPECT_TRUE(dialog.displayViewer->IsActive());
            Run(0.4);
            EXPECT_TRUE(dialog.rewards->IsActive());
        }
        dialog.btnOkay->Tell(OnClick_);
        EXPECT_TRUE(Wait("its end", [&] { return seen.IsDone(); }));
        Run(0.5);
    }
}

TEST_F(GainsTest, ATapOpensTheChestAtOnceAndTwoDontCloseIt)
{
    const Outcome<bool> seen = ShowGains({.things = {{.thing = proto::GameGoldCurrency, .count = 5, .context = "chest"}}});
    ASSERT_TRUE(Wait("the dialog", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    auto& dialog = *Object::FindAll<DialogGameThingGainsNew>().front();
    Run(0.5);
    Tap(root->ToScreen(UIView::VisibleBox(*dialog.displayViewer).Center()));
    for (int taps = 0; taps < 2; ++taps) {
        if (taps > 0) dialog.Tell(OnTapOutside_);
        Run(0.2);
        EXPECT_TRUE(dialog.rewards->IsActive());
        EXPECT_FALSE(seen.IsDone());
    }
    Run(0.4);
    dialog.Tell(OnTapOutside_);
    EXPECT_TRUE(Wait("its end", [&] { return seen.IsDone(); }));
}

// They come one after the other, and each counts up to what the player has now.
TEST_F(GainsTest, EachCountsUpInItsTurn)
{
    ASSERT_TRUE(Configuration().Load("PvpTicketMax=20", "test"));
    PlayerMgr::Instance().UpdatePlayer("me");
    Player& player = *PlayerMgr::GetLocalPlayer();
    player.AddResource(proto::ResGoldCurrency, 150);
    player.AddResource(proto::ResPvpTicket, 5);
    ShowGains({.things = {ThingOf(proto::GameGoldCurrency, 50), ThingOf(proto::GamePvpTicket, 3)}});
    ASSERT_TRUE(Wait("the dialog", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    const auto& rewards = *Object::FindAll<DialogGameThingGainsNew>().front()->rewards;
    const auto text = [&](int place) {
        const UIGainCell* cell = rewards.Cell(place); // none before it is drawn
        return cell && cell->total->IsActive() ? cell->total->GetText() : "";
    };
    ASSERT_TRUE(Wait("the first", [&] { return !text(0).empty(); }));
    EXPECT_EQ(text(0), "100") << "no total yet";
    EXPECT_EQ(text(1), "");
    ASSERT_TRUE(Wait("the second", [&] { return !text(1).empty(); }));
    EXPECT_EQ(text(1), "2");
    ASSERT_TRUE(Wait("their end", [&] { return text(0) == "150 in all" && text(1) == "5 of 20"; }));
}

} // namespace
} // namespace kelmor
