#include "net/TraceService.h"

#include "config/Configurations.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Text.h"
#include "platform/Services.h"

#include <fmt/format.h>

namespace kelmor
{

static const Setting<bool> kTrace{"TraceNetworkService", true};

namespace
{
std::string StatusOf(const WebRequest& request)
{
    if (request.Error() == "timeout") return "manual_timeout";
    const auto line = request.Headers().find("STATUS");
    if (line == request.Headers().end()) return Device::Facts().network == Network::None ? "no_network" : "";
    const auto parts = Split(line->second, ' '); // "HTTP/1.1 200 OK"
    return parts.size() > 1 ? parts[1] : "";
}
} // namespace

void TraceService(std::string_view service, const WebRequest& request, double begun)
{
    if (!kTrace) return;
    Report(Service::PerformanceTuner, "request",
           {{"service", std::string(service)},
            {"address", AddressForLog(request.Address())},
            {"status", StatusOf(request)},
            {"seconds", fmt::format("{:.3f}", Clock::Real() - begun)}});
}

} // namespace kelmor
