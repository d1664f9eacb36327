#pragma once

#include "engine/Name.h"
#include "engine/Object.h"

#include <array>

namespace kelmor
{

class Commander;

// The states of a model during a usual attack.
inline const std::array<Name, 4> kAttackStates{"DefaultAttack", "AttackDefault01", "AttackDefault02", "AttackDefault03"};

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
