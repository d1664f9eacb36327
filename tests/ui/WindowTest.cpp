#include "engine/Window.h"
#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/Input.h"
#include "engine/draw/Fonts.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "support/EngineTest.h"

#include <SDL.h>
#include <cstdlib>

namespace kelmor
{
namespace
{

// SDL's driver without a display: everything but the glass.
class WindowTest : public EngineTest
{
protected:
    WindowTest()
    {
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        isOpen = Window::Open("Kelmor", 960, 540);
        Fonts::DontWait(false); // they would arrive at any moment
    }
    ~WindowTest() override
    {
        Window::Close();
        SDL_Quit();
        Device::Reset();
    }
    static void Say(std::uint8_t what)
    {
        SDL_Event event{};
        event.type = SDL_WINDOWEVENT;
        event.window.event = what;
        SDL_PushEvent(&event);
    }
    static void Mouse(std::uint32_t type, int x, int y)
    {
        SDL_Event event{};
        event.type = type;
        event.button.button = SDL_BUTTON_LEFT;
        event.button.x = x;
        event.button.y = y;
        SDL_PushEvent(&event);
    }
    bool isOpen;
};

TEST_F(WindowTest, DrawsWhatChangedAndHearsTheMouse)
{
    ASSERT_TRUE(isOpen);
    EXPECT_EQ(Device::Facts().screenWidth, 960);
    Object& root = Object::Make("root");
    root.SetLayer(LayerNumber("UI"));
    root.Add<UIRoot>();
    auto& button = Object::Make("button", &root).Add<UIButton>();
    button.SetText("Go");
    static int clicks;
    clicks = 0;
    button.AddClick({[] { ++clicks; }});
    EXPECT_TRUE(Wait("fonts and a still screen", [] {
        const int drawn = Window::DrawnFrames();
        Frame();
        Frame();
        return drawn > 0 && Window::DrawnFrames() == drawn;
    }));
    const int drawn = Window::DrawnFrames();
    Run(0.5);
    EXPECT_EQ(Window::DrawnFrames(), drawn);

    Mouse(SDL_MOUSEBUTTONDOWN, 480, 270);
    Mouse(SDL_MOUSEBUTTONUP, 480, 270);
    Frame();
    EXPECT_EQ(clicks, 1);
    Mouse(SDL_MOUSEBUTTONDOWN, 5, 5);
    Mouse(SDL_MOUSEBUTTONUP, 5, 5);
    Frame();
    EXPECT_EQ(clicks, 1);
    button.SetText("Went");
    Frame();
    EXPECT_GT(Window::DrawnFrames(), drawn);

    Device::SetResolution(480, 270); // a lower resolution in the same window; touches still hit the visible widgets
    EXPECT_EQ(Device::Facts().screenWidth, 480);
    Frame();
    Mouse(SDL_MOUSEBUTTONDOWN, 480, 270);
    Mouse(SDL_MOUSEBUTTONUP, 480, 270);
    Frame();
    EXPECT_EQ(clicks, 2);
    Device::UseFullResolution();
    EXPECT_EQ(Device::Facts().screenWidth, 960);

    // The world moves on: seen as long as no screen covers it.
    Object::Make("camera").Add<Camera>();
    Object& walker = Object::Make("walker");
    const auto draws = [&walker] {
        const int before = Window::DrawnFrames();
        for (int i = 0; i < 3; ++i) {
            walker.SetPosition({i, 0, 10});
            walker.Position();
            Frame();
        }
        return Window::DrawnFrames() - before;
    };
    EXPECT_EQ(draws(), 3);
    auto& backdrop = Object::Make("backdrop", &root).Add<UISurface>();
    backdrop.surface = theme::Surface::Backdrop;
    backdrop.SetSize({1920, 1080});
    Frame();
    EXPECT_EQ(draws(), 0);
    backdrop.SetAlpha(0.5f);
    EXPECT_EQ(draws(), 3);

    Say(SDL_WINDOWEVENT_MINIMIZED);
    EXPECT_EQ(draws(), 0);
    Say(SDL_WINDOWEVENT_RESTORED);
    EXPECT_EQ(draws(), 3);

    SDL_Event event{};
    event.type = SDL_QUIT;
    SDL_PushEvent(&event);
    Frame();
    EXPECT_FALSE(Window::IsOpen());
}

TEST_F(WindowTest, AHighWindowShowsTheWholePictureInItsMiddle)
{
    Window::Close();
    ASSERT_TRUE(Window::Open("Kelmor", 480, 640));
    EXPECT_EQ(Device::Facts().screenWidth, 480);
    EXPECT_EQ(Device::Facts().screenHeight, 360);
    Mouse(SDL_MOUSEBUTTONDOWN, 120, 140 + 90);
    Frame();
    EXPECT_TRUE(Input::IsPressed());
    EXPECT_EQ(Input::Pointer(), Vec2(120, 270));
    Mouse(SDL_MOUSEBUTTONUP, 120, 140 + 90);
    Mouse(SDL_MOUSEBUTTONDOWN, 120, 20); // on the black part
    Frame();
    EXPECT_FALSE(Input::IsPressed());
}

TEST_F(WindowTest, ALowerResolutionLastsWhenTheWindowGrows)
{
    Device::SetResolution(640, 400);
    EXPECT_EQ(Device::Facts().screenWidth, 640);
    SDL_Window* window = nullptr;
    for (std::uint32_t id = 1; !window && id < 100; ++id) window = SDL_GetWindowFromID(id);
    for (const auto& [size, width] : {std::pair{1200, 640}, {500, 500}}) {
        SDL_SetWindowSize(window, size, size * 9 / 16);
        Frame();
        EXPECT_EQ(Device::Facts().screenWidth, width) << size;
    }
    Device::UseFullResolution();
    EXPECT_EQ(Device::Facts().screenWidth, 500);
}

TEST_F(WindowTest, FitsASmallScreen)
{
    Window::Close();
    ASSERT_TRUE(Window::Open("Kelmor", 1600, 900));
    SDL_Rect screen;
    ASSERT_EQ(SDL_GetDisplayBounds(0, &screen), 0);
    ASSERT_LT(screen.w, 1600);
    const DeviceFacts& window = Device::Facts();
    EXPECT_LT(window.screenWidth, screen.w);
    EXPECT_LT(window.screenHeight, screen.h);
    EXPECT_NEAR(window.screenWidth * 9, window.screenHeight * 16, 16);
}

} // namespace
} // namespace kelmor
