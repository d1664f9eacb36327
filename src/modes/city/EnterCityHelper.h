#pragma once

#include "engine/Process.h"

namespace kelmor
{

// Repeats the request to enter the city until the player is there, then destroys itself.
class EnterCityHelper : public Component
{
    PLAIN_COMPONENT(EnterCityHelper)
public:
    void OnManorEntered();

protected:
    void Started() override { Ask(); }

private:
    Process Ask();
};

} // namespace kelmor
