#pragma once

#include "core/Ask.h"

namespace kelmor
{

// Shows the messages and questions of core/Ask.h as toasts and boxes.
Voice& TheUIVoice();

} // namespace kelmor
