#pragma once

#include "engine/Camera.h"

namespace kelmor
{

// A gesture with one or two fingers in the world. Positions are in pixels from the bottom left; with two fingers, they are the
// midpoint.
struct Gesture
{
    int finger = 0; // its number; with two fingers, that of the first
    int fingers = 1;
    Vec2 start{0}, position{0}, movement{0}; // movement: since the last event
    float distance = 0, pinch = 0;           // distance of two fingers and its change; a positive pinch means that they spread
    // Direction of the movement or of the line between two fingers, in degrees from the right.
    float angle = 0;
    Ref<Object> picked; // object under the finger at the start
    bool beganOnUI = false;
};

// Recognises gestures in the world. Touches that begin on the interface are ignored, unless the settings allow them. So is a
// thumb that rests on the screen: when another finger follows, its touch ends.
//
// Thumbs roll during a tap. So a touch that moves by 1.1 to 2.5 mm is both: it swipes, and when it ends it is also a tap.
class Gestures
{
public:
    static Event<const Gesture&>& OnTouchStart();
    static Event<const Gesture&>& OnTouchEnd();
    static Event<const Gesture&>& OnTap(); // a touch of less than a second; its position is where the finger landed
    // Raised while a picked object is dragged.
    static Event<const Gesture&>& OnDragStart();
    static Event<const Gesture&>& OnDrag();
    static Event<const Gesture&>& OnDragEnd();
    // Raised while a finger moves that didn't pick an object.
    static Event<const Gesture&>& OnSwipe();
    static Event<const Gesture&>& OnPinch();

    struct Settings
    {
        // Also raises swipe events while dragging, so that the player can move troops and the camera at once.
        bool swipeWhileDragging = false;
        bool alsoOnUI = false;
        LayerMask pickable = 0; // layers of objects that can be picked
    };
    static Settings& GetSettings();
    static void Reset(); // resets settings, cameras and touches

    // Adds a camera for picking objects. Cameras in front are tried first.
    static void AddCamera(Camera& camera);
    static void RemoveCamera(Camera& camera);

    // Called by Input.
    static void Press(int finger, Vec2 position, bool onUI);
    static void Move(int finger, Vec2 position);
    static void Release(int finger, bool mayTap = true);
    static void Scroll(float notches); // the mouse wheel acts like two spreading fingers
};

// Base classes for components that react to gestures. While such a component is enabled, the camera on its object is used to
// pick objects.
class GestureListener : public Component
{
    PLAIN_COMPONENT(GestureListener)

protected:
    void Enabled() override;
    void Disabled() override;
};
class DragListener : public GestureListener
{
    PLAIN_COMPONENT(DragListener)
};
class SwipeListener : public GestureListener
{
    PLAIN_COMPONENT(SwipeListener)
};
class TapListener : public GestureListener
{
    PLAIN_COMPONENT(TapListener)
};

} // namespace kelmor
