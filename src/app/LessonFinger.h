#pragma once

namespace kelmor
{

// For automatic runs: taps what the tutorial points at, at the pace of a reading player. Call it each frame. False if no lesson
// restricts other taps now.
bool FollowLesson();

} // namespace kelmor
