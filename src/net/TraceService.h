#pragma once

#include "engine/Web.h"

namespace kelmor
{

// Reports the result and duration of a request to the monitoring service. `begun` is a time of Clock::Real(). The query part of
// addresses is removed, because it may contain secrets.
void TraceService(std::string_view service, const WebRequest& request, double begun);

} // namespace kelmor
