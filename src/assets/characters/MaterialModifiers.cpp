#include "assets/characters/MaterialModifiers.h"

#include "engine/Engine.h"
#include "engine/Log.h"

#include <algorithm>
#include <optional>

namespace kelmor
{

// ---- stacked modifiers

void MaterialModifier::Created() { GetObject().GetOrAdd<MaterialModifierMgr>().Push(*this); }
void MaterialModifier::Destroyed()
{
    if (auto* manager = GetObject().Get<MaterialModifierMgr>()) manager->Pop(*this);
}

void ConstructionEffect::ApplyMaterial(std::span<Renderer* const> renderers)
{
    static const MaterialKey kHeight{"_Height"};
    for (Renderer* renderer : renderers)
        for (std::size_t i = 0; i < renderer->MaterialCount(); ++i) renderer->OwnMaterial(i)->Set(kHeight, 0.0f);
}

std::vector<Renderer*> MaterialModifierMgr::Renderers() const
{
    std::vector<Renderer*> living;
    for (const Ref<Renderer>& renderer : m_renderers)
        if (renderer) living.push_back(renderer.Get());
    return living;
}

std::vector<MaterialPtr> MaterialModifierMgr::SaveMaterials() const
{
    std::vector<MaterialPtr> saved;
    for (const Renderer* renderer : Renderers())
        for (std::size_t i = 0; i < renderer->MaterialCount(); ++i) {
            const MaterialPtr material = renderer->SharedMaterial(i);
            saved.push_back(material ? std::make_shared<Material>(*material) : nullptr);
        }
    return saved;
}

void MaterialModifierMgr::RestoreMaterials(const std::vector<MaterialPtr>& saved) const
{
    std::size_t next = 0;
    for (Renderer* renderer : Renderers()) {
        if (saved.size() - next < renderer->MaterialCount()) return; // the renderer has more materials than before
        for (std::size_t i = 0; i < renderer->MaterialCount(); ++i) renderer->SetMaterial(saved[next++], i);
    }
}

void MaterialModifierMgr::Push(MaterialModifier& modifier)
{
    if (!std::exchange(m_hasGathered, true))
        for (Renderer* renderer : GetObject().GetAllBelow<Renderer>(true))
            if (renderer->GetObject().Layer() == GetObject().Layer()) m_renderers.emplace_back(renderer);
    m_modifiers.push_back({&modifier, SaveMaterials()});
    modifier.ApplyMaterial(Renderers());
}

void MaterialModifierMgr::Pop(const MaterialModifier& modifier)
{
    const auto last = std::find_if(m_modifiers.rbegin(), m_modifiers.rend(),
                                   [&](const MaterialModifierInfo& info) { return info.modifier == &modifier; });
    if (last == m_modifiers.rend()) return;
    const auto found = last.base() - 1, above = found + 1;
    if (above == m_modifiers.end())
        RestoreMaterials(found->materials);
    else
        above->materials = std::move(found->materials); // so that the later modifier restores the right materials
    m_modifiers.erase(found);
}

// ---- colour changes

void MaterialValueAnimator::Describe(Type<Self>& type)
{
    type.Fields<&Self::myRenderers, &Self::m_changeColor, &Self::m_changeAlpha, &Self::m_TintColor, &Self::m_runReverse,
                &Self::m_time>();
}

// Returns the name of the shader's colour that can be changed.
static std::optional<MaterialKey> ColorSettingOf(std::string_view shader)
{
    static const MaterialKey kTint{"_TintColor"};
    for (const char* name : {"Particles/Alpha Blended", "Particles/Alpha Blended (Queue+1)", "Particles/Additive"})
        if (shader == name) return kTint;
    if (shader == "Transparent/Diffuse (Queue=Transparent-1)") return kMainColor;
    return {};
}

void MaterialValueAnimator::Enabled()
{
    m_done = false;
    m_deltaTime = 0;
    if (myRenderers.empty())
        for (Renderer* renderer : GetObject().GetAllBelow<Renderer>(true)) myRenderers.emplace_back(renderer);
    for (const Ref<Renderer>& renderer : myRenderers) {
        if (!renderer || renderer->MaterialCount() == 0) continue;
        const MaterialPtr material = renderer->OwnMaterial();
        const auto setting = ColorSettingOf(material->shader);
        if (!setting) {
            LogError("MaterialValueAnimator - unsupported shader: {}", material->shader);
            continue;
        }
        const Color start = material->GetColor(*setting);
        const Color& color = m_changeColor ? m_TintColor : start;
        m_materials.push_back({material, *setting, start, color.WithAlpha(m_changeAlpha ? m_TintColor.a : start.a)});
    }
    Apply();
}

void MaterialValueAnimator::Update()
{
    if (m_done) return;
    m_deltaTime += static_cast<float>(Clock::Frame());
    Apply();
    m_done = m_deltaTime > m_time;
}

void MaterialValueAnimator::Disabled()
{
    for (const MaterialAnimInfo& info : m_materials) info.material->Set(info.colorSetting, info.start);
    m_materials.clear();
}

void MaterialValueAnimator::Apply() const
{
    const float passed = m_time > 0 ? m_deltaTime / m_time : 1;
    const float share = std::clamp(m_runReverse ? 1 - passed : passed, 0.0f, 1.0f);
    for (const MaterialAnimInfo& info : m_materials) info.material->Set(info.colorSetting, info.start.Mixed(info.end, share));
}

} // namespace kelmor
