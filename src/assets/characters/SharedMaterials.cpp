#include "assets/characters/SharedMaterials.h"

#include "config/Session.h"
#include "engine/Geometry.h"
#include "engine/Numbers.h"

#include <cmath>
#include <fmt/format.h>
#include <glm/trigonometric.hpp>

namespace kelmor
{
namespace
{
struct State
{
    ShadowMatFlyWeight shadows;
    Event<> onTimeChanged;
};
Session<State> s;

MaterialPtr Variant(const MaterialPtr& shared, const std::string& name, MaterialKey key, const MaterialValues::Value& value)
{
    const auto variant = std::make_shared<Material>(*shared);
    variant->name = name;
    variant->Set(key, value);
    return variant;
}
} // namespace

MaterialPtr ShadowMatFlyWeight::Get(const MaterialPtr& shared, const std::string& typeId, float alpha)
{
    const std::string key = fmt::format("{}_{}", typeId.empty() ? "null" : typeId, alpha);
    return GetFlyWeight(key, [&] { return Variant(shared, key, kMainColor, shared->GetColor(kMainColor).WithAlpha(alpha)); });
}

MaterialPtr TerrainDecoratorMatFlyWeight::Get(const std::string& objsName, float alpha, const MaterialPtr& shared)
{
    static const MaterialKey kAlpha{"_Alpha"};
    const std::string key = fmt::format("{}_{}", objsName, alpha);
    return GetFlyWeight(key, [&] { return Variant(shared, key, kAlpha, alpha); });
}

void EntityShadowCtrl::Describe(Type<Self>& type) { type.Fields<&Self::artShader, &Self::acceptTimeChangeEventToRefresh>(); }

Event<>& EntityShadowCtrl::OnTimeChanged() { return s->onTimeChanged; }

const Light* EntityShadowCtrl::CurrentLight()
{
    if (!m_currentLight)
        for (Light* light : Light::All())
            if (!m_currentLight && light->kind == Light::Kind::Sun && light->GetObject().Tag() == SHADOW_LIGHT_TAG)
                m_currentLight = light;
    if (!m_currentLight) Destroy();
    return m_currentLight.Get();
}

void EntityShadowCtrl::Started()
{
    if (!CurrentLight()) return;
    if (acceptTimeChangeEventToRefresh) On(OnTimeChanged(), &EntityShadowCtrl::Refresh);
    if (!artShader || !artShader->SharedMaterial() || !artShader->GetObject().Parent()) return;
    m_orgShadowSize = artShader->GetObject().LocalScale();
    m_orgShadowAlpha = artShader->SharedMaterial()->GetColor(kMainColor).a;
    for (Renderer* renderer : GetObject().GetAllBelow<Renderer>(true)) renderer->castsShadow = false;
    m_isReady = true;
    Refresh();
}

void EntityShadowCtrl::DeleteSelf()
{
    if (artShader && artShader->GetObject().Parent()) artShader->GetObject().Parent()->Destroy();
}

void EntityShadowCtrl::Follow(float scale)
{
    m_followScale = scale;
    UpdateIntensity();
}

// When the sun is low, the shadow is longer.
void EntityShadowCtrl::Refresh()
{
    const Light* light = CurrentLight();
    if (!light || !m_isReady || !artShader) return;
    const Vec3 angles = AnglesOf(light->GetObject().Rotation());
    m_lightAngle = angles.x;
    m_shadowRotation = angles.y + 90;
    UpdateIntensity();
    const float height = std::sin(glm::radians(m_lightAngle));
    const float length = height == 0 ? 0 : m_orgShadowSize.x / height;
    Object& shadow = artShader->GetObject();
    shadow.SetLocalScale({length, m_orgShadowSize.y, m_orgShadowSize.z});
    shadow.SetLocalPosition(
        {GetFixedCenterOffset() - length * std::cos(glm::radians(m_lightAngle)) * 0.5f, shadow.LocalPosition().y, 0});
    OnCalcShadowLightBeforeRotate();
    UpdateRotation();
}

void EntityShadowCtrl::UpdateIntensity()
{
    if (!m_isReady || !artShader) return;
    const float height = std::sin(glm::radians(m_lightAngle));
    const float alpha = m_followScale * (height * (m_orgShadowAlpha - SHADER_MIN_INTENSITY) + SHADER_MIN_INTENSITY);
    const auto tenths = static_cast<float>(Round<int>(alpha * MAT_CTRL_LEVEL));
    artShader->SetMaterial(s->shadows.Get(artShader->SharedMaterial(), artShader->GetObject().Name(), tenths / MAT_CTRL_LEVEL));
}

void EntityShadowCtrl::UpdateRotation()
{
    Object* anchor = artShader ? artShader->GetObject().Parent() : nullptr;
    if (anchor) anchor->SetRotation(TurnAbout(kUp, m_shadowRotation));
}

} // namespace kelmor
