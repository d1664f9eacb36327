#pragma once

#include "engine/Input.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIInput.h"
#include "support/EngineTest.h"

namespace kelmor
{

// Plays as a player does, with a finger on what can be seen:
//     ASSERT_TRUE(Press("buttonFight"));
//     ASSERT_TRUE(Wait("the report", [] { return Object::Find("GameScreenReport"); }));
// A widget is named by its object, by the name its button is registered under, or by the text it shows; of several the first
// is meant, as one reads. What is hidden or covered can't be pressed: after three seconds the answer tells what is in the way.
class PlayTest : public EngineTest
{
protected:
    PlayTest() { Input::Clear(); } // what another test still held
    static testing::AssertionResult Press(const std::string& name);
    static bool CanPress(const std::string& name); // at once
    // Into the field of this name; what was there goes.
    static testing::AssertionResult Type(const std::string& field, const std::string& text);
    // By UI units, with the finger on a widget; a list follows it.
    static testing::AssertionResult Drag(const std::string& name, Vec2 by);
    // On the world or whatever lies there; pixels from the bottom left.
    static void Tap(Vec2 pixel);
    static void Swipe(Vec2 from, Vec2 to, int frames = 10);
    static void PressKey(Key key);
};

} // namespace kelmor
