#pragma once

#include "engine/Material.h"
#include "engine/Renderer.h"

#include <functional>
#include <map>
#include <string>

namespace kelmor
{

// Variants of something that many share, each made once under its key.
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

// Shadows of one strength share their material; the kind of what casts them and the strength are the key.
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

// A flat shadow under somebody, that stretches, turns and fades with the sun: of a light with the tag "ShadowCtrlLight".
// Where there is none, there are no such shadows.
class EntityShadowCtrl : public Component
{
    COMPONENT(EntityShadowCtrl)

    static constexpr float SHADER_MIN_INTENSITY = 0.001f; // of the shadow, when the sun touches the horizon
    static constexpr const char* SHADOW_LIGHT_TAG = "ShadowCtrlLight";
    static constexpr int MAT_CTRL_LEVEL = 10; // strengths go by tenths

    Ref<Renderer> artShader; // the shadow; it turns with the object above it
    bool acceptTimeChangeEventToRefresh = false;
    static Event<>& OnTimeChanged(); // of the day; whoever moves the sun tells it

    void Fix() { UpdateRotation(); }
    void DeleteSelf();
    void Follow(float scale); // how strong it is, beside the sun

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
    float m_shadowRotation = 0; // degrees
    float m_lightAngle = 90;    // above the horizon
    float m_followScale = 1;
    bool m_isReady = false;
};

} // namespace kelmor
