#include "assets/characters/ColorModifier.h"

#include "assets/characters/CharacterDef.h"

#include <algorithm>

namespace kelmor
{

void ColorModifier::Describe(Type<Self>& type) { type.Fields<&Self::rendererTag, &Self::skinnedMeshRendererOnly>(); }

void ColorModifier::Modify(Object& target, const Color& color, const void* owner, bool modelsOnly, std::string_view tag)
{
    auto* modifier = target.Get<ColorModifier>();
    if (!modifier) {
        modifier = &target.Add<ColorModifier>();
        modifier->skinnedMeshRendererOnly = modelsOnly;
        modifier->rendererTag = tag;
    }
    modifier->m_colors.push_back({color, owner});
    modifier->Apply();
}

void ColorModifier::Revert(Object& target, const void* owner)
{
    auto* modifier = target.Get<ColorModifier>();
    if (!modifier) return;
    const auto oldest = std::ranges::find(modifier->m_colors, owner, &ColorInstance::owner);
    if (oldest == modifier->m_colors.end()) return;
    modifier->m_colors.erase(oldest);
    modifier->Apply();
}

void ColorModifier::Clear(Object& model)
{
    for (const Object* object : {static_cast<const Object*>(&model), static_cast<const Object*>(model.Parent())}) {
        auto* modifier = object ? object->Get<ColorModifier>() : nullptr;
        if (!modifier) continue;
        modifier->m_colors.clear();
        modifier->Apply();
        modifier->m_renderers.clear(); // the object can get another model
    }
}

void ColorModifier::Apply()
{
    if (m_renderers.empty())
        for (Renderer* renderer : GetObject().GetAllBelow<Renderer>(true)) {
            const std::string& tag = renderer->GetObject().Tag();
            if ((tag == CharacterDef::TAG_CHARACTER_MODEL) == skinnedMeshRendererOnly &&
                (rendererTag.empty() || tag == rendererTag))
                m_renderers.emplace_back(renderer);
        }
    const Color color = m_colors.empty() ? kWhite : m_colors.back().color;
    for (const Ref<Renderer>& renderer : m_renderers)
        if (renderer) CharacterDef::SetColor(*renderer, color);
}

} // namespace kelmor
