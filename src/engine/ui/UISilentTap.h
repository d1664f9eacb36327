#pragma once

#include "engine/Component.h"

namespace kelmor
{

// A tap on this component's object makes no sound of its own, because it does nothing or is passed on to a button.
class UISilentTap : public Component
{
    PLAIN_COMPONENT(UISilentTap)
};

} // namespace kelmor
