#pragma once

#include "engine/Template.h"

namespace kelmor
{

// The scaffolding of buildings under construction. The city's scene contains one such component.
class Construction : public Component
{
    COMPONENT(Construction)

    struct Frame
    {
        float size = 0; // greatest width and depth of the building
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
