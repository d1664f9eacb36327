#pragma once

#include "engine/Process.h"

namespace kelmor
{

// Fog over the enemy's half of the board until the enemy's armies are placed.
class AutoChessFog : public Component
{
    COMPONENT(AutoChessFog)
    Ref<Object> left, right;
    float away = 90; // how far each cloud moves

protected:
    void Created() override;
    void Enabled() override;

private:
    void Change(const bool& isDeploying);
    Process Disperse();
};

} // namespace kelmor
