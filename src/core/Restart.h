#pragma once

#include "engine/Event.h"

#include <string_view>

namespace kelmor
{

// The soft restart: the client begins anew while the app stays. It comes as soon as it can, after the delay in seconds of
// real time. A later request may bring it forward, never put it back.
void Restart(std::string_view reason, double delay = 0);

// Whoever carries it out listens here for the delay.
Event<double>& OnRestartAsked();

} // namespace kelmor
