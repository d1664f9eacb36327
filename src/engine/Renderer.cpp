#include "engine/Renderer.h"

#include "engine/Camera.h"

#include <algorithm>

namespace kelmor
{

namespace
{
std::vector<Light*> s_lights;
std::uint32_t s_looks = 0;
} // namespace

void Renderer::Describe(Type<Self>& type) { type.Fields<&Self::m_look, &Self::castsShadow, &Self::receivesShadow>(); }
void Renderer::FieldsSet() { ++s_looks; }

void Renderer::Enabled()
{
    Enlist();
    ++s_looks;
}

void Renderer::Disabled()
{
    Strike();
    ++s_looks;
}

std::uint32_t Renderer::Looks() { return s_looks; }

void Renderer::SetLook(const Look& look)
{
    if (look == m_look) return;
    m_look = look;
    ++m_changes;
    ++s_looks;
}

Bounds Renderer::GetBounds() const
{
    const Vec3& size = m_look.size;
    if (m_look.outline.empty()) {
        const bool isFlat = m_look.form == Form::Ground || m_look.form == Form::Disc;
        return Bounds::Of(GetObject().ToWorld(), {0, isFlat ? 0 : size.y / 2, 0}, size);
    }
    Vec2 low = m_look.outline[0], high = low;
    for (const Vec2& point : m_look.outline) {
        low = glm::min(low, point);
        high = glm::max(high, point);
    }
    const Vec2 middle = (low + high) / 2.0f, extent = (high - low) * 1.2f + 2 * size.x; // the curve extends beyond its points
    return Bounds::Of(GetObject().ToWorld(), {middle.x, 0, middle.y}, {extent.x, 0, extent.y});
}

MaterialPtr Renderer::SharedMaterial(std::size_t place) const
{
    return place < m_materials.size() ? m_materials[place] : nullptr;
}

// Objects without a form are drawn by another component, which checks their change number.
void Renderer::Changed()
{
    ++m_changes;
    if (m_look.form != Form::Nothing) ++s_looks;
}

MaterialPtr Renderer::OwnMaterial(std::size_t place)
{
    if (place >= m_materials.size() || !m_materials[place])
        SetMaterial(std::make_shared<Material>(), place);
    else if (!m_isOwn[place])
        SetMaterial(std::make_shared<Material>(*m_materials[place]), place);
    m_isOwn[place] = true;
    Changed(); // the caller is going to change it
    return m_materials[place];
}

void Renderer::SetMaterial(MaterialPtr material, std::size_t place)
{
    if (place >= m_materials.size()) {
        m_materials.resize(place + 1);
        m_isOwn.resize(place + 1);
    }
    m_materials[place] = std::move(material);
    m_isOwn[place] = false;
    Changed();
}

void Renderer::SetOverrides(MaterialValues values)
{
    m_overrides = std::move(values);
    Changed();
}

void Renderer::Override(MaterialKey key, MaterialValues::Value value)
{
    m_overrides.Set(key, value);
    Changed();
}

Color Renderer::MainColor() const
{
    if (m_overrides.Has(kMainColor)) return m_overrides.GetColor(kMainColor);
    return !m_materials.empty() && m_materials[0] ? m_materials[0]->GetColor(kMainColor) : m_look.color;
}

void Light::Describe(Type<Self>& type)
{
    type.Fields<&Self::kind, &Self::color, &Self::strength, &Self::range, &Self::angle, &Self::layers>();
}
void Light::Enabled()
{
    s_lights.push_back(this);
    ++s_looks;
}
void Light::Disabled()
{
    std::erase(s_lights, this);
    ++s_looks;
}
const std::vector<Light*>& Light::All() { return s_lights; }

SceneLook& SceneLook::Current()
{
    static SceneLook look;
    return look;
}

SceneLook SceneLook::Of(const Camera& camera)
{
    if (!camera.stage) return Current();
    const auto* air = camera.stage->Get<Atmosphere>();
    return air ? air->Look() : SceneLook();
}

void Atmosphere::Describe(Type<Self>& type)
{
    type.Fields<&Self::ambient, &Self::fogColor, &Self::fogStart, &Self::fogEnd, &Self::shadowDistance>();
}
SceneLook Atmosphere::Look() const
{
    return {.ambient = ambient,
            .fog = fogEnd > fogStart,
            .fogColor = fogColor,
            .fogStart = fogStart,
            .fogEnd = fogEnd,
            .shadowDistance = shadowDistance};
}

// In the order of activation. They may be deactivated in any order.
static std::vector<const Atmosphere*> s_airs;
static void ChooseAir() { SceneLook::Current() = s_airs.empty() ? SceneLook() : s_airs.back()->Look(); }
void Atmosphere::Enabled()
{
    s_airs.push_back(this);
    ChooseAir();
}
void Atmosphere::Disabled()
{
    std::erase(s_airs, this);
    ChooseAir();
}

void ScreenOverlay::Describe(Type<Self>& type) { type.Fields<&Self::blend, &Self::strength, &Self::color>(); }

} // namespace kelmor
