#include "core/Restart.h"

#include "engine/Log.h"

namespace kelmor
{
static bool s_isRestarting = false;

bool IsRestarting() { return s_isRestarting; }
void SetRestarting(bool restarting) { s_isRestarting = restarting; }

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
