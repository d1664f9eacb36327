#include "app/gallery/Gallery.h"
#include "engine/Device.h"
#include "engine/ui/UIButton.h"
#include "support/EngineTest.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{

class GalleryScreen : public Component, public IGameScreen
{
    COMPONENT(GalleryScreen)
    Ref<UIButton> buttonBack;
};
void GalleryScreen::Describe(Type<Self>& type) { type.Parts<&Self::buttonBack>(); }

class GalleryDialog : public Component, public IGameDialog
{
    PLAIN_COMPONENT(GalleryDialog)
    void OnOpen(const Passby&) override {}
};

using GalleryTest = EngineTest;

TEST_F(GalleryTest, ShowsEveryScreenAndDialogInAllShapes)
{
    Screens().Add<GalleryScreen>("Plain");
    Screens().Add<GalleryScreen>("Sampled").sample = [] { GameUI::SwitchScreen("Sampled"); };
    static bool s_isBroken = true; // screens stay known to the tests after this one
    Screens().Add<GalleryScreen>("Broken").sample = [] {
        if (!s_isBroken) GameUI::SwitchScreen("Broken");
    };
    Dialogs().Add<GalleryDialog>("Question");
    // One by one, because tests before this one may have made all other screens known, which lack their data here.
    for (const std::string name : {"Plain", "Sampled", "Broken", "Question"})
        EXPECT_EQ(DrawGallery(folder.path, name), name != "Broken") << name;
    DrawGallery(folder.path, "Overlays"); // ends even if the game's widgets are missing
    EXPECT_EQ(std::ranges::count(log, "'Broken' doesn't show", &LogEntry::text), 3);
    for (const char* shape : {"1920x1080", "2400x1080", "2048x1536"})
        for (const char* name : {"Plain", "Sampled", "Question"})
            EXPECT_GT(std::filesystem::file_size(fmt::format("{}/{}/{}.png", folder.path, shape, name)), 1000u) << name;
    s_isBroken = false;
    GameUI::Reset();
    Device::Reset();
}

} // namespace
} // namespace kelmor
