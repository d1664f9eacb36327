#pragma once

#include "engine/Object.h"

namespace kelmor
{

// Asks to enter the city until the city has answered.
class EnterCityHelper : public Component
{
    PLAIN_COMPONENT(EnterCityHelper)
public:
    void OnManorEntered();

protected:
    void Started() override { Request(); }
    void Update() override;

private:
    void Request();
    double m_nextCheckTime = 0; // real time
};

} // namespace kelmor
