#pragma once

#include "engine/Process.h"

namespace kelmor
{

// Mist over the enemy's half, until he stands there.
class AutoChessFog : public Component
{
    COMPONENT(AutoChessFog)
    Ref<Object> left, right;
    float away = 90; // how far each goes

protected:
    void Created() override;
    void Enabled() override;

private:
    void Change(const bool& isDeploying);
    Process Disperse();
};

} // namespace kelmor
