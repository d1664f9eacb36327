#pragma once

#include "engine/Process.h"

namespace kelmor
{

// Asks to enter the city until the city has answered.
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
