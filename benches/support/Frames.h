#pragma once

#include <functional>

// What a frame costs, without drawing:
//     Frames(60); // until the screen has settled
//     Show("a frame at rest", Frames(600) / 600 * 1e3, "ms");
// And if it is really drawn, at 1920 × 1080, on a device with two processors:
//     UseTwoProcessors(); // first of all
//     const FrameTime swiped = DrawFrames(100, [](int frame) { MoveCamera(frame); });
//     Show("a frame of a swiped map", swiped.real * 1e3, "ms", AtMost(1000.0 / 30));
namespace kelmor
{

// Runs frames of a sixtieth of a second each. Returns the processor time in seconds.
double Frames(int count);
double LaidOutFrames(int count); // the same with the layout, which otherwise waits until a picture is drawn

void UseTwoProcessors();

// In seconds; nine of ten frames need no more. `real` is the processor time of the game's thread, which draws along with the
// others. It is nearly the time that a frame takes on a device without other programs, and a busy machine changes it little.
// Time in which the thread sleeps isn't counted.
struct FrameTime
{
    double real = 0;
    double processors = 0; // the sum of both processors
};
FrameTime DrawFrames(int count, const std::function<void(int frame)>& before);

} // namespace kelmor
