#pragma once

#include <cstdint>
#include <functional>

// The frame. The program calls Step sixty times a second, a test as fast as it can; all clocks follow it.
namespace kelmor
{

// What other parts of the engine do in a frame, in this order. Between them run the components' own calls:
//   Background, Scenes, Input | Started | Physics (each 0.02 s) with PhysicsStep | Update | processes | delayed calls |
//   Tweens, Animation | LateUpdate | destruction | Layout, Draw | processes that wait for the end, destruction
enum class FrameStep
{
    Background,
    Scenes,
    Input,
    Physics,
    Tweens,
    Animation,
    Layout,
    Draw
};

class Engine
{
public:
    // An empty world with its clocks at zero: once for a program, once for each test.
    static void Begin();
    static void Step(double gameSeconds) { Step(gameSeconds, gameSeconds); }
    static void Step(double gameSeconds, double realSeconds);

    // Once each, at start-up; the same function twice counts once. Within a step in the order of adding.
    static void AddToFrame(FrameStep step, void (*work)());

    // Runs on the game thread at the start of the next frame; may be called from any thread.
    static void Post(std::function<void()> work);

    // To all active components, in order of creation.
    static void Pause();
    static void Resume();
    static void Focus(bool focused);
    // Everything is told to quit and destroyed; IsQuitting is true before the first call of it.
    static void Quit();
    static bool IsQuitting();
};

// Each timer has its clock; never swap them.
struct Clock
{
    static double Game();  // seconds; stands still while paused
    static double Frame(); // game seconds of this frame
    static double Real();  // seconds since start, runs in the background, never corrected: for time-outs
    static double RealFrame();
    static std::uint32_t Frames();
    static double TimeScale(); // 0 (paused) to 10
    static void SetTimeScale(double scale);
};

} // namespace kelmor
