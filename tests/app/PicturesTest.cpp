#include "app/gallery/Gallery.h"
#include "app/gallery/Shots.h"
#include "core/Nodes.h"
#include "engine/Device.h"
#include "engine/ui/UIView.h"
#include "support/GameTest.h"

namespace kelmor
{
namespace
{

using PicturesTest = GameTest;

class ShapesTest : public GameTest, public testing::WithParamInterface<ScreenShape>
{};

// Everything can be read and tapped on a phone, in all shapes.
TEST_P(ShapesTest, NoScreenOrDialogHasAFlaw)
{
    settings["UserName"] = "practice"; // a player with a little of everything
    ASSERT_TRUE(EnterCity());
    EXPECT_TRUE(CheckGallery(GetParam()));
    for (const LogEntry& entry : log)
        if (entry.text.starts_with(GetParam().Name())) ADD_FAILURE() << entry.text;
    Device::Reset();
}

INSTANTIATE_TEST_SUITE_P(, ShapesTest, testing::ValuesIn(kShapes), [](const auto& one) { return one.param.Name(); });

// What is seen, and where.
std::set<std::string> Picture()
{
    std::set<std::string> seen;
    for (const UIView::Shown& shown : UIView::All())
        if (const Box box = UIView::VisibleBox(*shown.widget); !box.IsEmpty() && shown.widget->FinalAlpha() > 0)
            seen.insert(fmt::format("{} {:.0f} {:.0f} {:.0f} {:.0f}", shown.widget->GetObject().Name(), box.left, box.bottom,
                                    box.right, box.top));
    return seen;
}

TEST_F(PicturesTest, APageFitsAWindowThatHasAnotherShapeNow)
{
    settings["UserName"] = "practice";
    ASSERT_TRUE(EnterCity());
    for (const int width : {1440, 1920}) {
        for (const bool isOpenBefore : {false, true}) {
            static std::set<std::string> s_opened;
            Device::Facts().screenWidth = isOpenBefore ? 3360 - width : width;
            Run(0.5);
            ASSERT_TRUE(SwitchIn(ContextNodeType::Emporium));
            ASSERT_TRUE(Reach("Emporium"));
            ASSERT_TRUE(Press("tabResources"));
            Run(1);
            Device::Facts().screenWidth = width;
            Run(1);
            if (isOpenBefore)
                EXPECT_EQ(Picture(), s_opened) << width;
            else
                s_opened = Picture();
            ASSERT_TRUE(SwitchTo(ContextNodeType::Manor));
            ASSERT_TRUE(Reach("Manor"));
        }
    }
    Device::Reset();
}

} // namespace
} // namespace kelmor
