#pragma once

#include "engine/Template.h"

namespace kelmor
{

// Many things of one kind, such as the trees of a wood.
class Scatter : public Component
{
    COMPONENT(Scatter)

    TemplatePtr what;
    std::vector<Vec4> at; // x, z, turn in degrees, size
    float size = 1;       // of all of them

protected:
    void Created() override;
};

} // namespace kelmor
