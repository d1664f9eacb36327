#pragma once

#include "engine/Message.h"
#include "engine/Vector.h"

#include <string>

namespace kelmor
{

enum class Key
{
    None,
    Back, // the phone's back key; Escape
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
    A = 'A', // letters and digits follow their characters
    Z = 'Z',
    Digit0 = '0',
    Digit9 = '9',
    F1 = 256,
    F12 = 267
};

// What the selected widget hears.
inline Message<std::string> OnType_{"OnType"};
inline Message<Key> OnKey_{"OnKey"};

// What the player does with the device, as of this frame. Positions are pixels from the bottom left.
class Input
{
public:
    static bool WentDown(Key key); // in this frame
    static bool IsDown(Key key);
    static Vec2 Pointer(); // the mouse, or the last finger
    static bool IsPressed(int button = 0);
    static float Wheel(); // notches in this frame
    static int Fingers(); // that touch the screen

    // What a window hears, or a test does. It is handed on in the next frame's turn for input: to the interface first,
    // and what doesn't begin there, to the world as gestures.
    static void Press(int finger, Vec2 position);
    static void Move(int finger, Vec2 position);
    static void Release(int finger);
    static void Scroll(float notches);
    static void Press(Key key);
    static void Release(Key key);
    static void Type(std::string text); // goes to the selected widget
    static void PointAt(Vec2 position); // a mouse without a button
    static void Clear();                // nothing is pressed any more: the window lost the focus
};

} // namespace kelmor
