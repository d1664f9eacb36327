#pragma once

namespace kelmor
{

// For runs without a player: touches what the tutorial points at, and nothing else. Called each frame; it takes its time, as
// somebody who reads does. False: no lesson minds other touches now.
bool FollowLesson();

} // namespace kelmor
