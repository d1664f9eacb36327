#pragma once

#include "engine/Object.h"

namespace kelmor
{

class Commander;

// On the model of a commander or soldier: passes the events of its animation clips on to the Commander or to the Troop.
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
