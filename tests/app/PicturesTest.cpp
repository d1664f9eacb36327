#include "app/gallery/Gallery.h"
#include "engine/Device.h"
#include "support/GameTest.h"

namespace kelmor
{
namespace
{

// Everything can be read and tapped on a phone, in all shapes.
using PicturesTest = GameTest;

TEST_F(PicturesTest, NoScreenOrDialogHasAFlaw)
{
    settings["UserName"] = "practice"; // a player with a little of everything
    ASSERT_TRUE(EnterCity());
    EXPECT_TRUE(CheckGallery());
    for (const LogEntry& entry : log)
        if (entry.text.starts_with("1920x") || entry.text.starts_with("2400x") || entry.text.starts_with("2048x"))
            ADD_FAILURE() << entry.text;
    Device::Reset();
}

} // namespace
} // namespace kelmor
