#pragma once

#include <functional>

// Gives the engine its frames, until `done` says so or the game quits.
namespace kelmor
{

// As many frames a second as engine/FrameRate.h says; the clocks follow the real time.
void RunByTheClock(const std::function<bool()>& done);

// As fast as the work goes; each frame passes for a sixtieth of a second.
void RunFast(const std::function<bool()>& done);

// One drawn frame, so many seconds after the last one. After a stall the game goes on where it was, but what counts real
// time learns of the whole gap.
void StepFrame(double seconds);

// The first frame after the device has slept. The system doesn't report this on a PC, so the game is paused and resumed here.
void StepOverSleep(double seconds);

} // namespace kelmor
