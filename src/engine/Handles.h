#pragma once

#include "engine/Find.h"
#include "engine/Object.h"

namespace kelmor
{

// Whether a component, or one of an object's components, has a handler for a message:
//     if (Handles(card, OnClick_)) …
template <class Argument>
bool Handles(const Component& component, const Message<Argument>& message)
{
    return Contains(component.GetType().handlers, message.Number(), &HandlerInfo::message);
}
template <class Argument>
bool Handles(const Object& object, const Message<Argument>& message)
{
    return std::ranges::any_of(object.Components(), [&](const Component* component) { return Handles(*component, message); });
}

} // namespace kelmor
