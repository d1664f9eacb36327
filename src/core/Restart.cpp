#include "core/Restart.h"

#include "engine/Log.h"

namespace kelmor
{

Event<double>& OnRestartAsked()
{
    static Event<double> asked;
    return asked;
}

void Restart(std::string_view reason, double delay)
{
    Log("Restart in {} s: {}", delay, reason);
    OnRestartAsked()(delay);
}

} // namespace kelmor
