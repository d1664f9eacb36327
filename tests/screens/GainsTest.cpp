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
            dialog.Tell(OnTapOutside_); // too early: it would go unseen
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

} // namespace
} // namespace kelmor
