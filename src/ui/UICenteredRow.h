#pragma once

#include "engine/Object.h"

namespace kelmor
{

// Its shown children stand side by side, and all of them in the middle.
class UICenteredRow : public Component
{
    COMPONENT(UICenteredRow)
    float step = 100;
    void Reposition();
};

} // namespace kelmor
