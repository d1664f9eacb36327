#pragma once

#include "engine/Object.h"

namespace kelmor
{

class Commander;

// On the model of whoever fights: hands on what its clips tell, to the leader whose body it is, or else to the soldiers.
class SoldierAnimEvents : public Component
{
    COMPONENT(SoldierAnimEvents)
    Ref<Commander> ISoldier;

private:
    void Execute();
    template <void (Commander::*event)()>
    void Tell();
};

} // namespace kelmor
