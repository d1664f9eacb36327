#include "engine/Window.h"

#include "engine/Background.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/Input.h"
#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/draw/Fonts.h"

#include <SDL.h>
#include <algorithm>
#include <cmath>
#include <utility>

namespace kelmor
{

namespace
{
SDL_Window* s_window = nullptr;
std::unique_ptr<Picture> s_picture;
std::uint64_t s_shown = 0;           // Screen::Changes() for the displayed picture
std::pair<int, int> s_shownOn{0, 0}; // size of the window for which the picture was drawn
bool s_fresh = false;                // the window has no content yet or has lost it
bool s_quit = false, s_isMinimized = false;
int s_drawn = 0;
std::pair<int, int> s_mostPixels{0, 0}; // limits the picture's resolution on slow machines; 0: no limit

Key KeyOf(SDL_Keycode code)
{
    switch (code) {
    case SDLK_ESCAPE:
    case SDLK_AC_BACK:
        return Key::Back;
    case SDLK_RETURN:
    case SDLK_KP_ENTER:
        return Key::Enter;
    case SDLK_TAB:
        return Key::Tab;
    case SDLK_BACKSPACE:
        return Key::Backspace;
    case SDLK_DELETE:
        return Key::Delete;
    case SDLK_LEFT:
        return Key::Left;
    case SDLK_RIGHT:
        return Key::Right;
    case SDLK_UP:
        return Key::Up;
    case SDLK_DOWN:
        return Key::Down;
    case SDLK_HOME:
        return Key::Home;
    case SDLK_END:
        return Key::End;
    case SDLK_SPACE:
        return Key::Space;
    case SDLK_LSHIFT:
    case SDLK_RSHIFT:
        return Key::Shift;
    case SDLK_LCTRL:
    case SDLK_RCTRL:
        return Key::Control;
    default:
        break;
    }
    if (code >= 'a' && code <= 'z') return static_cast<Key>(code - 'a' + 'A');
    if (code >= '0' && code <= '9') return static_cast<Key>(code);
    if (code >= SDLK_F1 && code <= SDLK_F12) return static_cast<Key>(code - SDLK_F1 + static_cast<int>(Key::F1));
    return Key::None;
}

// On a keyboard with other than Latin letters, the key has another symbol.
bool IsV(const SDL_Keysym& key) { return key.sym == SDLK_v || (key.sym > 0x7F && key.scancode == SDL_SCANCODE_V); }

// The part of a window that shows the game. No page fits a picture narrower than 4:3, so a higher window has black bars above
// and below it.
SDL_Rect PictureArea(int width, int height)
{
    const int high = std::clamp(width * 3 / 4, 1, std::max(height, 1));
    return {0, (height - high) / 2, std::max(width, 1), high};
}

// Converts from window coordinates (from the top left) to screen pixels (from the bottom left).
Vec2 ScreenPoint(float x, float y)
{
    int width = 0, height = 0;
    SDL_GetWindowSize(s_window, &width, &height);
    const SDL_Rect area = PictureArea(width, height);
    const Vec2 share = (Vec2(x, y) - Vec2(area.x, area.y)) / Vec2(area.w, area.h);
    return Vec2(share.x, 1 - share.y) * Vec2(Device::Facts().screenWidth, Device::Facts().screenHeight);
}
Vec2 ScreenPoint(int x, int y) { return ScreenPoint(static_cast<float>(x), static_cast<float>(y)); }
Vec2 ScreenPoint(const SDL_TouchFingerEvent& finger)
{
    int width = 0, height = 0;
    SDL_GetWindowSize(s_window, &width, &height);
    return ScreenPoint(finger.x * static_cast<float>(width), finger.y * static_cast<float>(height));
}

// Ignores touches on the black bars, because widgets that are out of sight could be there.
void Press(int finger, Vec2 place)
{
    if (place.y >= 0 && place.y <= static_cast<float>(Device::Facts().screenHeight)) Input::Press(finger, place);
}

void Resized()
{
    const SDL_Surface* surface = SDL_GetWindowSurface(s_window);
    if (!surface) return;
    const SDL_Rect area = PictureArea(surface->w, surface->h);
    const auto [width, height] = s_mostPixels;
    const float share = width > 0 ? std::min({1.0f, static_cast<float>(width) / static_cast<float>(area.w),
                                              static_cast<float>(height) / static_cast<float>(area.h)})
                                  : 1;
    const auto drawn = [share](int pixels) {
        return std::max(static_cast<int>(std::lround(static_cast<float>(pixels) * share)), 1);
    };
    Device::Facts().screenWidth = drawn(area.w);
    Device::Facts().screenHeight = drawn(area.h);
    s_picture = std::make_unique<Picture>(drawn(area.w), drawn(area.h));
    s_shownOn = {surface->w, surface->h};
    s_fresh = true;
}

void HearWindow(const SDL_WindowEvent& event)
{
    switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
        return Resized();
    case SDL_WINDOWEVENT_EXPOSED:
        s_fresh = true;
        return;
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        return Engine::Focus(true);
    case SDL_WINDOWEVENT_FOCUS_LOST:
        Input::Clear();
        return Engine::Focus(false);
    case SDL_WINDOWEVENT_MINIMIZED:
        s_isMinimized = true;
        return Engine::Pause();
    case SDL_WINDOWEVENT_RESTORED:
        s_isMinimized = false;
        return Engine::Resume();
    default:
        return;
    }
}

void Hear(const SDL_Event& event)
{
    switch (event.type) {
    case SDL_QUIT:
        s_quit = true;
        break;
    case SDL_APP_LOWMEMORY:
        Device::WarnOfLowMemory("the system runs short of memory");
        break;
    case SDL_WINDOWEVENT:
        HearWindow(event.window);
        break;
    case SDL_MOUSEBUTTONDOWN:
        if (event.button.which == SDL_TOUCH_MOUSEID) break; // SDL also sends the touch itself
        Press(event.button.button - SDL_BUTTON_LEFT, ScreenPoint(event.button.x, event.button.y));
        SDL_CaptureMouse(SDL_TRUE);
        break;
    case SDL_MOUSEBUTTONUP:
        if (event.button.which == SDL_TOUCH_MOUSEID) break;
        Input::Release(event.button.button - SDL_BUTTON_LEFT);
        SDL_CaptureMouse(SDL_FALSE);
        break;
    case SDL_MOUSEMOTION:
        if (event.motion.which == SDL_TOUCH_MOUSEID) break;
        for (int button = 0; button < 3; ++button)
            if (event.motion.state & SDL_BUTTON(button + 1)) Input::Move(button, ScreenPoint(event.motion.x, event.motion.y));
        if (event.motion.state == 0) Input::PointAt(ScreenPoint(event.motion.x, event.motion.y));
        break;
    case SDL_MOUSEWHEEL:
        Input::Scroll(event.wheel.preciseY);
        break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION: {
        // The ids of fingers are large numbers. Use a range that doesn't overlap with the mouse buttons.
        const int finger = 10 + static_cast<int>(event.tfinger.fingerId % 1000);
        const Vec2 place = ScreenPoint(event.tfinger);
        event.type == SDL_FINGERDOWN ? Press(finger, place) : Input::Move(finger, place);
        break;
    }
    case SDL_FINGERUP:
        Input::Release(10 + static_cast<int>(event.tfinger.fingerId % 1000));
        break;
    case SDL_KEYDOWN:
        if (IsV(event.key.keysym) && event.key.keysym.mod & KMOD_CTRL) {
            const std::unique_ptr<char, void (*)(void*)> copied(SDL_GetClipboardText(), SDL_free);
            if (copied) Input::Type(copied.get());
        }
        if (const Key key = KeyOf(event.key.keysym.sym); key != Key::None) Input::Press(key);
        break;
    case SDL_KEYUP:
        if (const Key key = KeyOf(event.key.keysym.sym); key != Key::None) Input::Release(key);
        break;
    case SDL_TEXTINPUT:
        Input::Type(event.text.text);
        break;
    default:
        break;
    }
}

void Show()
{
    if (!s_window || !s_picture || s_isMinimized) return;
    const std::uint64_t now = Screen::Changes();
    if (now == s_shown && !s_fresh) return;
    Screen::Draw(*s_picture);
    SDL_Surface* surface = SDL_GetWindowSurface(s_window);
    if (!surface || std::pair(surface->w, surface->h) != s_shownOn) return Resized();
    // The format is SDL's ARGB8888 on every machine. The picture is opaque.
    SDL_Surface* own =
        SDL_CreateRGBSurfaceWithFormatFrom(s_picture->Row(0), s_picture->Width(), s_picture->Height(), 32,
                                           static_cast<int>(s_picture->Row(1) - s_picture->Row(0)) * 4, SDL_PIXELFORMAT_RGB888);
    SDL_Rect area = PictureArea(surface->w, surface->h);
    if (area.h < surface->h) SDL_FillRect(surface, nullptr, 0);
    if (own->w == area.w && own->h == area.h)
        SDL_BlitSurface(own, nullptr, surface, &area);
    else
        SDL_BlitScaled(own, nullptr, surface, &area);
    SDL_FreeSurface(own);
    SDL_UpdateWindowSurface(s_window);
    s_shown = now;
    s_fresh = false;
    ++s_drawn;
}

struct Actions : DeviceActions
{
    // The player decides about the window's size, so this only sets the resolution of the picture.
    void SetResolution(int width, int height) override
    {
        s_mostPixels = {width, height};
        Resized();
    }
    void UseFullResolution() override
    {
        s_mostPixels = {0, 0};
        Resized();
    }
    void KeepAwake(bool awake) override { awake ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver(); }
    void GoToBackground() override { SDL_MinimizeWindow(s_window); }
};
Actions s_actions;

// Reduces the size until the window fits the part of the screen without panels, and keeps its proportions.
void FitScreen(int& width, int& height)
{
    constexpr int kFrame = 16, kTitleBar = 56; // not known before the window is shown, so with some room to spare
    SDL_Rect room;
    if (SDL_GetDisplayUsableBounds(0, &room) != 0) return;
    const double share =
        std::min({1.0, static_cast<double>(room.w - kFrame) / width, static_cast<double>(room.h - kTitleBar) / height});
    width = std::max(static_cast<int>(width * share), 1);
    height = std::max(static_cast<int>(height * share), 1);
}

void Listen()
{
    SDL_Event event;
    while (s_window && SDL_PollEvent(&event)) Hear(event);
}
} // namespace

bool Window::Open(const std::string& title, int width, int height)
{
    if (s_window) return true;
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1"); // the input method shows what is being composed
    // Without a display, SDL selects a driver that shows nothing. Report an error instead.
    const auto shows = [] {
        return SDL_getenv("SDL_VIDEODRIVER") || std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen" ||
               SDL_SetError("there is no display") == 0;
    };
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0 && shows()) {
        FitScreen(width, height);
        s_window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                                    SDL_WINDOW_RESIZABLE);
    }
    if (!s_window) {
        LogError("no window: {}", SDL_GetError());
        return false;
    }
    Fonts::DontWait(true);
    Fonts::Load();
    s_quit = s_isMinimized = false;
    Resized();
    Device::SetActions(&s_actions);
    // Before the step that processes the input.
    Engine::AddToFrame(FrameStep::Background, &Listen);
    Engine::AddToFrame(FrameStep::Draw, &Show);
    return true;
}

void Window::Close()
{
    if (!s_window) return;
    Device::SetActions(nullptr);
    Fonts::DontWait(false);
    s_picture.reset();
    SDL_DestroyWindow(std::exchange(s_window, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool Window::IsOpen() { return s_window && !s_quit; }
bool Window::IsMinimized() { return s_isMinimized; }
int Window::DrawnFrames() { return s_drawn; }

} // namespace kelmor
