#include "core/Restart.h"

#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Preferences.h"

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

bool ChangeLanguage(const std::string& name)
{
    if (name == Localisation::Language() || !Localisation::SetLanguage(name)) return false;
    Preferences::SetText("Language", name);
    Preferences::Save();
    Restart("another language");
    return true;
}

} // namespace kelmor
