#pragma once

#include "engine/Template.h"

namespace kelmor
{

// What the city shows where something is being built. Its scene has one.
class Construction : public Component
{
    COMPONENT(Construction)

    struct Frame
    {
        float size = 0; // for buildings up to this width and depth
        TemplatePtr prefab;
        using Members = MemberList<&Frame::size, &Frame::prefab>;
    };
    std::vector<Frame> frames; // the smallest first
    TemplatePtr effect;

    static Construction* Current(); // null outside the city
    TemplatePtr GetConstructionFrame(const Vec3& size) const;

protected:
    void Enabled() override;
};

} // namespace kelmor
