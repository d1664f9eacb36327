#pragma once

#include <functional>

// Runs the engine's frames until `done` returns true or the game quits.
namespace kelmor
{

// In real time, with the frame rate of engine/FrameRate.h.
void RunByTheClock(const std::function<bool()>& done);

// As fast as possible. Each frame counts as 1/60 second.
void RunFast(const std::function<bool()>& done);

// Call before the game ends. Saves what is also saved when the player looks at another app, such as pieces on the chess board,
// and runs until the server has answered all requests and knows the result of a fight that has ended. The report leaves only
// after the winners have cheered, and a player who closes the game before that would lose the fight. Downloads aren't finished.
void FinishSaving();

// Runs one drawn frame, `seconds` after the last one. After a long pause, the game continues where it was, but real-time clocks
// include the whole pause.
void StepFrame(double seconds);

// The first frame after the device has slept. The system doesn't report this on a PC, so the game is paused and resumed here,
// unless it is minimised.
void StepOverSleep(double seconds);

} // namespace kelmor
