#pragma once

#include "engine/Component.h"

namespace kelmor
{

// Touches pass through all widgets below this component's object.
class UIUntouchable : public Component
{
    PLAIN_COMPONENT(UIUntouchable)
};

} // namespace kelmor
