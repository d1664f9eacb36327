#pragma once

#include "engine/Object.h"

namespace kelmor
{

// Arranges its visible children side by side, centred.
class UICenteredRow : public Component
{
    COMPONENT(UICenteredRow)
    float step = 100;
    void Reposition();
};

} // namespace kelmor
