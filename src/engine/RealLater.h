#pragma once

#include "engine/Component.h"

// Calls a component's method after a delay in real time. Use it to wait for a date or for the end of an event, because game
// time stops while a battle is paused or the app is in the background. Apart from that it works like Component::Later: Cancel
// and IsPending also apply to these calls.
//     RealLater(*this, m_end.Remaining(), &Self::Ask);
namespace kelmor
{

void AddRealLater(Component& owner, double seconds, const Method<>& method);

template <class Owner, class Result>
void RealLater(Component& owner, double seconds, Result (Owner::*method)())
{
    AddRealLater(owner, seconds, Method<>(method));
}

} // namespace kelmor
