#pragma once

#include <cstdint>
#include <functional>

// The frame loop. The program calls Step sixty times a second, tests as fast as possible. All clocks follow these steps.
namespace kelmor
{

// The steps of a frame to which other parts of the engine add functions. The calls to components run between them, in this
// order:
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
    // Creates an empty world with all clocks at zero. Called once by a program, and by each test.
    static void Begin();
    static void Step(double gameSeconds) { Step(gameSeconds, gameSeconds); }
    static void Step(double gameSeconds, double realSeconds);

    // Adds a function to a step, at start-up. Functions run in the order in which they were added. Adding one twice has no
    // effect.
    static void AddToFrame(FrameStep step, void (*work)());

    // Runs a function in the game thread at the start of the next frame. May be called in any thread.
    static void Post(std::function<void()> work);

    // Calls all active components in order of creation.
    static void Pause();
    static void Resume();
    static void Focus(bool focused);
    // Notifies all components, then destroys everything. IsQuitting is true from the beginning.
    static void Quit();
    static bool IsQuitting();
};

// Choose the clock by what a timer measures: they differ when the game is paused, scaled or in the background.
struct Clock
{
    static double Game();  // in seconds; stops while the game is paused
    static double Frame(); // length of this frame in game time
    static double Real();  // seconds since the start; also runs in the background and is never corrected; for time-outs
    static double RealFrame();
    static std::uint32_t Frames();
    static double TimeScale(); // 0 (paused) to 10
    static void SetTimeScale(double scale);
};

} // namespace kelmor
