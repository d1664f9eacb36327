#include "battle/army/SoldierAnimEvents.h"

#include "battle/army/Commander.h"
#include "battle/army/Troop.h"
#include "engine/Message.h"

namespace kelmor
{
namespace
{
inline const Message<> DEF_CastEvent_{"DEF_CastEvent"}, ACT_CastEvent_{"ACT_CastEvent"},
    DEF_SwipeStartEvent_{"DEF_SwipeStartEvent"}, DEF_ExecuteEvent_{"DEF_ExecuteEvent"}, ACT_ExecuteEvent_{"ACT_ExecuteEvent"},
    SND_Footstep_{"SND_Footstep"}, ANM_LocomotionEnter_{"ANM_LocomotionEnter"},
    ANM_DefaultAbilityExit_{"ANM_DefaultAbilityExit"}, ANM_ActiveAbilityExit_{"ANM_ActiveAbilityExit"};
} // namespace

void SoldierAnimEvents::Describe(Type<Self>& type)
{
    type.On(DEF_CastEvent_, &Self::Tell<&Commander::Cast>);
    type.On(ACT_CastEvent_, &Self::Tell<&Commander::Cast>);
    type.On(DEF_ExecuteEvent_, &Self::Execute);
    type.On(DEF_SwipeStartEvent_, &Self::Tell<&Commander::SwipeStart>);
    type.On(ACT_ExecuteEvent_, &Self::Tell<&Commander::ExecuteActive>);
    type.On(SND_Footstep_, &Self::Tell<&Commander::Footstep>);
    type.On(ANM_LocomotionEnter_, &Self::Tell<&Commander::LocomotionEnter>);
    type.On(ANM_DefaultAbilityExit_, &Self::Tell<&Commander::AbilityExit>);
    type.On(ANM_ActiveAbilityExit_, &Self::Tell<&Commander::AbilityExit>);
}

template <void (Commander::*event)()>
void SoldierAnimEvents::Tell()
{
    if (ISoldier) (ISoldier.Get()->*event)();
}

void SoldierAnimEvents::Execute() { ISoldier ? ISoldier->Execute() : Troop::Execute(GetObject()); }

} // namespace kelmor
