#include "engine/Gestures.h"

#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Physics.h"
#include "engine/ui/UITouch.h"

#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>
#include <limits>

namespace kelmor
{

namespace
{
constexpr float kPinchOfNotch = 60; // distance in pixels that corresponds to one notch of the wheel

struct Touch
{
    int finger;
    Gesture gesture;
    float way = 0;         // the longest distance from its start; infinite after a gesture with two fingers, which is no tap
    bool dragging = false; // dragging its picked object
    double since = Clock::Real();
};

std::vector<Touch> s_touches;
std::vector<Ref<Camera>> s_cameras;
Gestures::Settings s_settings;

void Tell(Event<const Gesture&>& event, const Gesture& gesture)
{
    const Gesture copy = gesture; // a copy, because a handler may end the touch
    event(copy);
}

void PickAt(Gesture& gesture)
{
    std::erase_if(s_cameras, [](const Ref<Camera>& camera) { return !camera; });
    std::vector<Ref<Camera>> cameras = s_cameras;
    std::stable_sort(cameras.begin(), cameras.end(), [](const auto& a, const auto& b) { return a->depth > b->depth; });
    for (const Ref<Camera>& camera : cameras) {
        if (!camera->IsActive() || !camera->PixelRect().Contains(gesture.position)) continue;
        const LayerMask layers = camera->layers & s_settings.pickable;
        if (const auto hit = layers ? Physics::Cast(camera->ScreenRay(gesture.position), layers) : std::nullopt) {
            gesture.picked = hit->object;
            return;
        }
    }
}

Touch* Find(int finger)
{
    const auto found =
        std::find_if(s_touches.begin(), s_touches.end(), [&](const Touch& touch) { return touch.finger == finger; });
    return found == s_touches.end() ? nullptr : &*found;
}

// Whether it is a thumb or a palm that lies still while the player holds the device. Away from the screen's edge this takes
// longer to tell, because the first finger of a pinch may also lie still.
bool IsResting(const Touch& touch)
{
    constexpr double kStillAtEdge = 0.2, kStill = 0.8; // seconds
    constexpr float kEdge = 1.0f / 20;                 // of the screen's height
    const Vec2 screen(Device::Facts().screenWidth, Device::Facts().screenHeight), place = touch.gesture.position;
    const Vec2 inside = glm::min(place, screen - place);
    const bool isAtEdge = std::min(inside.x, inside.y) < screen.y * kEdge;
    return Clock::Real() - touch.since > (isAtEdge ? kStillAtEdge : kStill) &&
           glm::distance(place, touch.gesture.start) < UITouch::RollPixels();
}

float Angle(Vec2 way) { return glm::degrees(std::atan2(way.y, way.x)); }

// Treats the first two fingers as one gesture, which replaces those of the single fingers.
void MovePair()
{
    const Gesture &a = s_touches[0].gesture, &b = s_touches[1].gesture;
    const Vec2 between = b.position - a.position, before = (b.position - b.movement) - (a.position - a.movement);
    Gesture both = a;
    both.fingers = static_cast<int>(s_touches.size());
    both.start = (a.start + b.start) / 2.0f;
    both.position = (a.position + b.position) / 2.0f;
    both.movement = (a.movement + b.movement) / 2.0f;
    both.distance = glm::length(between);
    both.pinch = both.distance - glm::length(before);
    both.angle = Angle(between);
    s_touches[0].gesture.movement = s_touches[1].gesture.movement = Vec2(0);
    if (both.pinch != 0) Tell(Gestures::OnPinch(), both);
    if (both.movement != Vec2(0)) Tell(Gestures::OnSwipe(), both);
}
} // namespace

template <int>
static Event<const Gesture&>& Only()
{
    static Event<const Gesture&> event;
    return event;
}
Event<const Gesture&>& Gestures::OnTouchStart() { return Only<0>(); }
Event<const Gesture&>& Gestures::OnTouchEnd() { return Only<1>(); }
Event<const Gesture&>& Gestures::OnTap() { return Only<2>(); }
Event<const Gesture&>& Gestures::OnDragStart() { return Only<3>(); }
Event<const Gesture&>& Gestures::OnDrag() { return Only<4>(); }
Event<const Gesture&>& Gestures::OnDragEnd() { return Only<5>(); }
Event<const Gesture&>& Gestures::OnSwipe() { return Only<6>(); }
Event<const Gesture&>& Gestures::OnPinch() { return Only<7>(); }

Gestures::Settings& Gestures::GetSettings() { return s_settings; }

void Gestures::Reset()
{
    s_settings = {};
    s_cameras.clear();
    s_touches.clear();
}

void Gestures::AddCamera(Camera& camera)
{
    RemoveCamera(camera);
    s_cameras.emplace_back(camera);
}
void Gestures::RemoveCamera(Camera& camera)
{
    std::erase_if(s_cameras, [&](const Ref<Camera>& other) { return !other || other == &camera; });
}

void Gestures::Press(int finger, Vec2 position, bool onUI)
{
    if (onUI && !s_settings.alsoOnUI) return;
    Release(finger, false); // the device has missed the release
    for (const Touch& other : std::vector(s_touches))
        if (IsResting(other)) Release(other.finger, false);
    Touch touch{finger, {.finger = finger, .start = position, .position = position, .beganOnUI = onUI}};
    if (!onUI) PickAt(touch.gesture);
    s_touches.push_back(touch);
    for (Touch& other : s_touches) other.gesture.fingers = static_cast<int>(s_touches.size());
    if (s_touches.size() > 1)
        for (Touch& other : s_touches) other.way = std::numeric_limits<float>::infinity();
    Tell(OnTouchStart(), s_touches.back().gesture);
}

void Gestures::Move(int finger, Vec2 position)
{
    Touch* touch = Find(finger);
    if (!touch || position == touch->gesture.position) return;
    Gesture& gesture = touch->gesture;
    gesture.movement = position - gesture.position;
    gesture.position = position;
    gesture.angle = Angle(gesture.movement);
    if (s_touches.size() > 1) {
        if (touch - s_touches.data() < 2) MovePair();
        return;
    }
    const bool hasBegun = touch->way >= UITouch::DragPixels();
    touch->way = std::max(touch->way, glm::distance(position, gesture.start));
    if (!hasBegun) {
        if (touch->way < UITouch::DragPixels()) return;
        gesture.movement = position - gesture.start; // includes the movement before the drag was recognised
        if (gesture.picked) {
            touch->dragging = true;
            Tell(OnDragStart(), gesture);
            touch = Find(finger);
            if (!touch) return;
        }
    }
    const Gesture now = touch->gesture;
    const bool dragging = touch->dragging;
    if (dragging) Tell(OnDrag(), now);
    if (!dragging || s_settings.swipeWhileDragging) Tell(OnSwipe(), now);
}

void Gestures::Release(int finger, bool mayTap)
{
    const Touch* found = Find(finger);
    if (!found) return;
    Touch touch = *found;
    s_touches.erase(s_touches.begin() + (found - s_touches.data()));
    for (Touch& other : s_touches) other.gesture.fingers = static_cast<int>(s_touches.size());
    touch.gesture.movement = Vec2(0);
    if (touch.dragging) Tell(OnDragEnd(), touch.gesture);
    constexpr double kLongestTap = 1; // seconds
    if (mayTap && !touch.dragging && touch.way < UITouch::RollPixels() && Clock::Real() - touch.since < kLongestTap) {
        Gesture tap = touch.gesture;
        tap.position = tap.start;
        Tell(OnTap(), tap);
    }
    Tell(OnTouchEnd(), touch.gesture);
}

void Gestures::Scroll(float notches) { Tell(OnPinch(), {.fingers = 2, .pinch = notches * kPinchOfNotch}); }

void GestureListener::Enabled()
{
    if (auto* camera = GetObject().Get<Camera>()) Gestures::AddCamera(*camera);
}
void GestureListener::Disabled()
{
    if (auto* camera = GetObject().Get<Camera>()) Gestures::RemoveCamera(*camera);
}

} // namespace kelmor
