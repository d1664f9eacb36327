#pragma once

// Not used yet: flat shadows under characters, and the materials that they share.

#include "engine/Material.h"
#include "engine/Renderer.h"

#include <functional>
#include <map>
#include <string>

namespace kelmor
{

// Caches variants of a shared object by key.
template <class T>
class HashFlyWeight
{
public:
    template <class Build>
    const T& GetFlyWeight(const std::string& key, const Build& build)
    {
        const auto known = m_hashTables.find(key);
        return known != m_hashTables.end() ? known->second : m_hashTables.emplace(key, build()).first->second;
    }
    std::vector<T> GetAll() const
    {
        std::vector<T> all;
        for (const auto& [key, variant] : m_hashTables) all.push_back(variant);
        return all;
    }
    std::size_t FlyWeightCount() const { return m_hashTables.size(); }
    void Clear(const std::function<void(const T&)>& destroy = {})
    {
        if (destroy)
            for (const auto& [key, variant] : m_hashTables) destroy(variant);
        m_hashTables.clear();
    }

private:
    std::map<std::string, T> m_hashTables;
};

// Shadows with the same strength and kind of caster share a material.
class ShadowMatFlyWeight : public HashFlyWeight<MaterialPtr>
{
public:
    MaterialPtr Get(const MaterialPtr& shared, const std::string& typeId, float alpha);
};
class TerrainDecoratorMatFlyWeight : public HashFlyWeight<MaterialPtr>
{
public:
    MaterialPtr Get(const std::string& objsName, float alpha, const MaterialPtr& shared);
};

// A flat shadow under a character. Its length, direction and strength depend on the sun, which is a light with the tag
// "ShadowCtrlLight". Without such a light there are no shadows of this kind.
class EntityShadowCtrl : public Component
{
    COMPONENT(EntityShadowCtrl)

    static constexpr float SHADER_MIN_INTENSITY = 0.001f; // strength of the shadow when the sun is at the horizon
    static constexpr const char* SHADOW_LIGHT_TAG = "ShadowCtrlLight";
    static constexpr int MAT_CTRL_LEVEL = 10; // number of different strengths

    Ref<Renderer> artShader; // the shadow; it rotates with its parent
    bool acceptTimeChangeEventToRefresh = false;
    static Event<>& OnTimeChanged(); // raised by the code that moves the sun

    void Fix() { UpdateRotation(); }
    void DeleteSelf();
    void Follow(float scale); // sets the strength, in addition to the effect of the sun

protected:
    void Started() override;
    virtual void OnCalcShadowLightBeforeRotate() = 0;
    virtual float GetFixedCenterOffset() const = 0; // along the shadow

private:
    const Light* CurrentLight();
    void Refresh();
    void UpdateIntensity();
    void UpdateRotation();

    Ref<Light> m_currentLight;
    Vec3 m_orgShadowSize{1};
    float m_orgShadowAlpha = 1;
    float m_shadowRotation = 0; // in degrees
    float m_lightAngle = 90;    // in degrees above the horizon
    float m_followScale = 1;
    bool m_isReady = false;
};

} // namespace kelmor
