#pragma once

#include "engine/Color.h"
#include "engine/Renderer.h"

namespace kelmor
{

// Tints a model. Each tint has an owner. The latest tint is visible; when it is removed, the one before becomes visible again.
//     ColorModifier::Modify(commander, Color::Hex(0x7CE35A), this);
//     ColorModifier::Revert(commander, this);
class ColorModifier : public Component
{
    COMPONENT(ColorModifier)

    std::string rendererTag;             // affects only renderers with this tag
    bool skinnedMeshRendererOnly = true; // true: affects only the models themselves; false: everything else

    // The options of the first tint apply to all later ones.
    static void Modify(Object& target, const Color& color, const void* owner, bool modelsOnly = true,
                       std::string_view tag = {});
    static void Revert(Object& target, const void* owner); // removes the oldest tint of this owner
    // Removes all tints before a model is reused, also those of its parent: a soldier's tints belong to the object around it.
    static void Clear(Object& model);

private:
    struct ColorInstance
    {
        Color color;
        const void* owner;
    };
    void Apply();
    std::vector<Ref<Renderer>> m_renderers;
    std::vector<ColorInstance> m_colors; // from oldest to newest
};

} // namespace kelmor
