#pragma once

#include "engine/Message.h"
#include "engine/Vector.h"

#include <string>

namespace kelmor
{

enum class Key
{
    None,
    Back, // the phone's back key, or Escape
    Enter,
    Tab,
    Backspace,
    Delete,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    Space,
    Shift,
    Control,
    A = 'A', // letters and digits have their character codes
    Z = 'Z',
    Digit0 = '0',
    Digit9 = '9',
    F1 = 256,
    F12 = 267
};

// Sent to the selected widget.
inline Message<std::string> OnType_{"OnType"};
inline Message<Key> OnKey_{"OnKey"};

// The state of keys, mouse and fingers in this frame. Positions are in pixels from the bottom left.
class Input
{
public:
    static bool WentDown(Key key); // in this frame
    static bool IsDown(Key key);
    static Vec2 Pointer(); // position of the mouse or the last finger
    static bool IsPressed(int button = 0);
    static float Wheel(); // notches in this frame
    static int Fingers(); // number of fingers on the screen

    // Called by the window or by tests. Input is processed in the next frame. The interface receives it first; touches that
    // don't begin on the interface become gestures in the world.
    static void Press(int finger, Vec2 position);
    static void Move(int finger, Vec2 position);
    static void Release(int finger);
    static void Scroll(float notches);
    static void Press(Key key);
    static void Release(Key key);
    static void Type(std::string text); // goes to the selected widget
    static void PointAt(Vec2 position); // moves the mouse without pressing a button
    static void Clear();                // releases everything, because the window has lost the focus
    static bool IsClearing();           // a drag that ends now has been interrupted, so nothing is dropped
};

} // namespace kelmor
