#pragma once

#include "engine/Camera.h"

namespace kelmor
{

// What one or two fingers do on the world. Pixels from the bottom left; of two fingers their middle.
struct Gesture
{
    int fingers = 1;
    Vec2 start{0}, position{0}, movement{0}; // movement: since the last event
    float distance = 0, pinch = 0;           // between two fingers, and its change: above 0 they spread
    float angle = 0;                         // of the movement, or of the line through two fingers; degrees from the right
    double seconds = 0;                      // since the touch began
    Ref<Object> picked;                      // what lay below the finger at the start
    Ref<Camera> pickedBy;
    bool beganOnUI = false;
};

// Touches that begin on the interface don't reach the world unless that is switched on.
class Gestures
{
public:
    static Event<const Gesture&>& OnTouchStart();
    static Event<const Gesture&>& OnTouchEnd();
    static Event<const Gesture&>& OnTap(); // short, and without moving
    // While a picked object is pulled about.
    static Event<const Gesture&>& OnDragStart();
    static Event<const Gesture&>& OnDrag();
    static Event<const Gesture&>& OnDragEnd();
    // While the finger moves over nothing that was picked.
    static Event<const Gesture&>& OnSwipe();
    static Event<const Gesture&>& OnPinch();

    static const Gesture* Current(); // the one that is being told, else the one under way, else null

    struct Settings
    {
        bool swipeWhileDragging = false; // both at once: deploying pans and drags
        bool alsoOnUI = false;
        LayerMask pickable = 0; // the last writer counts
    };
    static Settings& GetSettings();
    static void Reset(); // settings, cameras and touches

    // Cameras through which objects are picked, the front one first.
    static void AddCamera(Camera& camera);
    static void RemoveCamera(Camera& camera);

    // From Input.
    static void Press(int finger, Vec2 position, bool onUI);
    static void Move(int finger, Vec2 position);
    static void Release(int finger);
    static void Scroll(float notches); // the wheel spreads two fingers
};

// Bases for what is controlled by gestures: a derived class says what happens. While enabled, a camera on the same object
// picks what lies below the finger.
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
