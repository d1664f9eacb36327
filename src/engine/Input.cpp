#include "engine/Input.h"

#include "engine/Engine.h"
#include "engine/Gestures.h"
#include "engine/Guard.h"
#include "engine/ui/UITouch.h"

#include <functional>
#include <set>

namespace kelmor
{

namespace
{
struct State
{
    std::vector<std::function<void()>> waiting;
    std::set<Key> down, wentDown;
    std::set<int> fingers;
    Vec2 pointer{0};
    float wheel = 0;
    bool isClearing = false;
};
State s;

void HandOn()
{
    s.wentDown.clear();
    s.wheel = 0;
    // Handlers may add events, which are processed in the next frame.
    for (const auto& event : std::exchange(s.waiting, {})) event();
}

[[maybe_unused]] const bool s_inFrame = [] {
    Engine::AddToFrame(FrameStep::Input, &HandOn);
    return true;
}();
} // namespace

bool Input::WentDown(Key key) { return s.wentDown.contains(key); }
bool Input::IsDown(Key key) { return s.down.contains(key); }
Vec2 Input::Pointer() { return s.pointer; }
bool Input::IsPressed(int button) { return s.fingers.contains(button); }
float Input::Wheel() { return s.wheel; }
int Input::Fingers() { return static_cast<int>(s.fingers.size()); }

void Input::Press(int finger, Vec2 position)
{
    s.waiting.push_back([=] {
        s.fingers.insert(finger);
        s.pointer = position;
        Gestures::Press(finger, position, UITouch::Down(finger, position));
    });
}

void Input::Move(int finger, Vec2 position)
{
    s.waiting.push_back([=] {
        s.pointer = position;
        UITouch::Move(finger, position);
        Gestures::Move(finger, position);
    });
}

void Input::Release(int finger)
{
    s.waiting.push_back([=] {
        s.fingers.erase(finger);
        Gestures::Release(finger, UITouch::Up(finger));
    });
}

void Input::PointAt(Vec2 position)
{
    s.waiting.push_back([=] { s.pointer = position; });
}

void Input::Scroll(float notches)
{
    s.waiting.push_back([=] {
        s.wheel += notches;
        if (!UITouch::Scroll(s.pointer, notches) && !UITouch::Topmost(s.pointer)) Gestures::Scroll(notches);
    });
}

void Input::Press(Key key)
{
    s.waiting.push_back([=] {
        // Held keys repeat. Only the selected widget receives the repetitions.
        if (s.down.insert(key).second) s.wentDown.insert(key);
        if (Object* selected = UITouch::Selected()) selected->Tell(OnKey_, key);
    });
}

void Input::Release(Key key)
{
    s.waiting.push_back([=] { s.down.erase(key); });
}

void Input::Type(std::string text)
{
    s.waiting.push_back([text = std::move(text)] {
        if (Object* selected = UITouch::Selected()) selected->Tell(OnType_, text);
    });
}

void Input::Clear()
{
    s.waiting.push_back([] {
        s.isClearing = true;
        const Guard ended = [] { s.isClearing = false; };
        for (const int finger : std::exchange(s.fingers, {})) {
            UITouch::Up(finger, false);
            Gestures::Release(finger, false);
        }
        s.down.clear();
    });
}

bool Input::IsClearing() { return s.isClearing; }

} // namespace kelmor
