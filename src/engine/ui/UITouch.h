#pragma once

#include "engine/ui/UIView.h"

#include <optional>

namespace kelmor
{

// Messages to the touched object. Code can also send OnClick to simulate a tap.
inline Message<bool> OnPress_{"OnPress"};
inline Message<> OnClick_{"OnClick"};
inline Message<> OnDragStart_{"OnDragStart"};          // a handler can refuse the drag by clearing UIFinger::dragged
inline Message<Vec2> OnDrag_{"OnDrag"};                // the movement in pixels
inline Message<Ref<Object>> OnDragOver_{"OnDragOver"}; // the dragged object
inline Message<Ref<Object>> OnDragOut_{"OnDragOut"};
inline Message<Ref<Object>> OnDrop_{"OnDrop"};
inline Message<> OnDragEnd_{"OnDragEnd"};
inline Message<float> OnScroll_{"OnScroll"}; // mouse wheel, in notches
inline Message<bool> OnSelect_{"OnSelect"};  // whether keyboard input now goes to this object

inline constexpr double kLongPress = 0.5; // seconds after which holding a button explains it instead of tapping it

// A finger on the screen; the mouse is finger 0. Positions are in pixels from the bottom left.
struct UIFinger
{
    int number = 0;
    Vec2 start{0}, position{0}, movement{0};
    Ref<Object> pressed;  // the object that the touch is meant for
    Vec2 place{0};        // a position on it; differs from `start` if the finger has landed beside it
    Ref<Object> over;     // the object under the finger
    Ref<Object> dragged;  // receives the drag messages: the object that was touched or its nearest ancestor that can be dragged
    bool inWorld = false; // no widget was touched
    bool isDragging = false;
    bool clicks = true; // a handler can clear it, so that the release doesn't count as a tap
};

// Sends touches to widgets. The first four methods are called by the code that reads the devices, in the input step of the
// frame.
//
// What a touch is meant for is decided once, when the finger lands; this object is then pressed, held and tapped. Usually it is
// the topmost touchable widget under the finger. But thumbs miss small things, and mostly land below them. So if that widget
// does nothing, the touch is meant for what takes taps within 2.5 mm of a point 1.2 mm above the finger, and is nearest to that
// point. If the widget does something but fills a large part of the screen, like the world, only back buttons are considered.
//
// Thumbs also roll. A touch becomes a drag once the finger has moved by 1.1 mm in a list that has something to scroll and on a
// widget that can itself be dragged; by 2.5 mm everywhere else. A drag moves what was under the finger, not the button beside
// it.
//
// A hasty second tap must not hit what the first one has opened or uncovered. So whatever appears at the place of the last tap
// takes no tap until the player has seen it for half a second, or half of that if it is another back button. The button that
// was tapped can be tapped again at once. If it was hidden in between, this is only true if nothing was touched for a second
// and nothing else could be tapped there.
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
    // Treats what is at the place of the last tap as if it had just appeared, because it has another meaning now.
    static void Renew();
    // Returns a point where the widget can be touched. Returns nothing if it is hidden or completely covered.
    static std::optional<Vec2> PlaceOf(const UIView::Shown& shown);

    static Object* Selected();
    static void Select(Object* object);

    // Raised before the objects receive the touch. Used by the tutorial and to detect inactivity.
    static Event<const UIFinger&>& OnTouched();
    // Raised for a tap on an object that reacts to taps, before the object receives it. Used for the sounds of taps.
    static Event<const Object&>& OnTapped();

    static float DragPixels(); // 1.1 mm; a finger that moves less isn't dragging anything
    static float RollPixels(); // 2.5 mm; how far a thumb may roll during a tap
    static void Reset();       // forgets all touches
};

} // namespace kelmor
