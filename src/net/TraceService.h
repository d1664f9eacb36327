#pragma once

#include "engine/Web.h"

namespace kelmor
{

// Tells the service that watches the servers how a request has gone; `begun` is its Clock::Real(). Addresses go without
// their query, which may be secret.
void TraceService(std::string_view service, const WebRequest& request, double begun);

} // namespace kelmor
