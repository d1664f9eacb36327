#pragma once

#include "core/Ask.h"

namespace kelmor
{

// What is said to the player by core/Ask.h, as toasts and boxes.
Voice& TheUIVoice();

} // namespace kelmor
