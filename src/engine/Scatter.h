#pragma once

#include "engine/Template.h"

namespace kelmor
{

// Many objects of the same kind, such as the trees of a forest.
class Scatter : public Component
{
    COMPONENT(Scatter)

    TemplatePtr what;
    std::vector<Vec4> at; // x, z, rotation in degrees, size
    float size = 1;       // multiplies all sizes

protected:
    void Created() override;
};

} // namespace kelmor
