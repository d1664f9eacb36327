#pragma once

#include "engine/Color.h"
#include "engine/Renderer.h"

namespace kelmor
{

// Tints on a model, each by its owner: the latest one is seen, and the next one below once it is withdrawn.
//     ColorModifier::Modify(commander, Color::Hex(0x7CE35A), this);
//     ColorModifier::Revert(commander, this);
class ColorModifier : public Component
{
    COMPONENT(ColorModifier)

    std::string rendererTag;             // only renderers of this tag
    bool skinnedMeshRendererOnly = true; // only the models themselves; else everything but them

    // The first tint decides what is tinted.
    static void Modify(Object& target, const Color& color, const void* owner, bool modelsOnly = true,
                       std::string_view tag = {});
    static void Revert(Object& target, const void* owner); // his oldest one

private:
    struct ColorInstance
    {
        Color color;
        const void* owner;
    };
    void Apply();
    std::vector<Ref<Renderer>> m_renderers;
    std::vector<ColorInstance> m_colors; // oldest first
};

} // namespace kelmor
