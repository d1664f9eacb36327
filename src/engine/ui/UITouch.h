#pragma once

#include "engine/ui/UIView.h"

#include <optional>

namespace kelmor
{

// What a touched object hears. OnClick sent by code is a tap as well.
inline Message<bool> OnPress_{"OnPress"};
inline Message<> OnClick_{"OnClick"};
inline Message<> OnDragStart_{"OnDragStart"};
inline Message<Vec2> OnDrag_{"OnDrag"};                // the movement in pixels
inline Message<Ref<Object>> OnDragOver_{"OnDragOver"}; // what is being dragged
inline Message<Ref<Object>> OnDragOut_{"OnDragOut"};
inline Message<Ref<Object>> OnDrop_{"OnDrop"};
inline Message<> OnDragEnd_{"OnDragEnd"};
inline Message<float> OnScroll_{"OnScroll"}; // the wheel, in notches
inline Message<bool> OnSelect_{"OnSelect"};  // the typing goes here, or no longer

// One finger (the mouse is finger 0). Positions are pixels from the bottom left.
struct UIFinger
{
    int number = 0;
    Vec2 start{0}, position{0}, movement{0};
    Ref<Object> pressed, over; // over: where the finger is now
    Ref<Object> dragged;       // hears the drag: the pressed one, or the nearest above that can be dragged
    bool isDragging = false;
    bool clicks = true; // a handler may clear it: the release is then no tap
};

// Gives touches to the topmost touchable widget below the finger. Who reads the devices calls the first four, in the
// input step of the frame.
class UITouch
{
public:
    static bool Down(int finger, Vec2 position); // false: no widget there, the touch belongs to the world
    static void Move(int finger, Vec2 position);
    static void Up(int finger);
    static bool Scroll(Vec2 position, float notches);

    // The finger whose event is being handled, else null.
    static UIFinger* Current();
    static bool IsPressed(const Object& object); // or something on it
    static UIWidget* Topmost(Vec2 position);
    // Where a finger reaches it; none if it can't be seen or something lies over it.
    static std::optional<Vec2> PlaceOf(const UIView::Shown& shown);

    static Object* Selected();
    static void Select(Object* object);

    // Raised before anything hears of it: the tutorial, idle detection.
    static Event<const UIFinger&>& OnTouched();

    static constexpr float kDragPixels = 10;
};

} // namespace kelmor
