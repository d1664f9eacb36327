#pragma once

#include "engine/Input.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIInput.h"
#include "support/EngineTest.h"

namespace kelmor
{

// Plays by touching visible widgets, like a player:
//     ASSERT_TRUE(Press("buttonFight"));
//     ASSERT_TRUE(Wait("the report", [] { return Object::Find("GameScreenReport"); }));
// A widget is named by its object, by the name under which its button is registered, or by the text it shows. Of several
// widgets, the first in reading order is used. Hidden and covered widgets can't be pressed: after three seconds, Press fails
// and says what is in the way.
class PlayTest : public EngineTest
{
protected:
    PlayTest();
    static testing::AssertionResult Press(const std::string& name);
    static bool CanPress(const std::string& name); // without waiting
    // Replaces the text of an input field.
    static testing::AssertionResult Type(const std::string& field, const std::string& text);
    // Drags from a widget, by UI units. Scrolls if the widget is in a list.
    static testing::AssertionResult Drag(const std::string& name, Vec2 by);
    // Taps a pixel, counted from the bottom left.
    static void Tap(Vec2 pixel);
    static void LookAt(Vec2 pixel); // waits until a tap counts there: players don't tap blindly
    static void Swipe(Vec2 from, Vec2 to, int frames = 10);
    static void PressKey(Key key);
};

} // namespace kelmor
