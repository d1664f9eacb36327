#pragma once

#include "engine/ui/UIView.h"

#include <optional>

namespace kelmor
{

// Messages to the touched object. Code can also send OnClick to simulate a tap.
inline Message<bool> OnPress_{"OnPress"};
inline Message<> OnClick_{"OnClick"};
inline Message<> OnDragStart_{"OnDragStart"};
inline Message<Vec2> OnDrag_{"OnDrag"};                // the movement in pixels
inline Message<Ref<Object>> OnDragOver_{"OnDragOver"}; // the dragged object
inline Message<Ref<Object>> OnDragOut_{"OnDragOut"};
inline Message<Ref<Object>> OnDrop_{"OnDrop"};
inline Message<> OnDragEnd_{"OnDragEnd"};
inline Message<float> OnScroll_{"OnScroll"}; // mouse wheel, in notches
inline Message<bool> OnSelect_{"OnSelect"};  // whether keyboard input now goes to this object

// A finger on the screen; the mouse is finger 0. Positions are in pixels from the bottom left.
struct UIFinger
{
    int number = 0;
    Vec2 start{0}, position{0}, movement{0};
    Ref<Object> pressed, over; // over: the object under the finger
    Ref<Object> dragged;       // receives the drag messages: the pressed object or its nearest ancestor that can be dragged
    bool inWorld = false;      // no widget was touched
    bool isDragging = false;
    bool clicks = true; // a handler can clear it, so that the release doesn't count as a tap
};

// Sends touches to the topmost touchable widget under the finger. The first four methods are called by the code that reads the
// devices, in the input step of the frame.
//
// A hasty second tap must not hit what the first one has opened or uncovered. So whatever appears at the place of the last tap
// takes no tap until the player has seen it for half a second, or half of that if it is another back button. The button that
// was tapped can be tapped again at once, unless something else has been there in between.
class UITouch
{
public:
    static bool Down(int finger, Vec2 position); // false: there is no widget, so the touch goes to the world
    static void Move(int finger, Vec2 position);
    static bool Up(int finger, bool mayTap = true); // returns whether it was a tap, on a widget or in the world
    static bool Scroll(Vec2 position, float notches);

    // The finger whose event is being handled, or null.
    static UIFinger* Current();
    static bool IsPressed(const Object& object); // also true if a child is pressed
    static UIWidget* Topmost(Vec2 position);
    static bool TakesTap(Vec2 position); // false for what has just appeared there
    // Returns a point where the widget can be touched. Returns nothing if it is hidden or completely covered.
    static std::optional<Vec2> PlaceOf(const UIView::Shown& shown);

    static Object* Selected();
    static void Select(Object* object);

    // Raised before the objects receive the touch. Used by the tutorial and to detect inactivity.
    static Event<const UIFinger&>& OnTouched();
    // Raised for a tap on an object that reacts to taps, before the object receives it. Used for the sounds of taps.
    static Event<const Object&>& OnTapped();

    static float DragPixels(); // a finger that moves less is tapping
    static void Reset();       // forgets all touches
};

} // namespace kelmor
