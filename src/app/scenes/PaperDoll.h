#pragma once

#include "engine/Camera.h"
#include "ui/tools/TestPanel.h"

// Shows a single hero with battle animations. The mouse wheel zooms.
//     ./play --scene PaperDoll
namespace kelmor
{

class PaperDollCamera : public Component
{
    COMPONENT(PaperDollCamera)
    static constexpr float zoomMin = 5;
    bool zoomEnabled = true;
    float zoomScale = 20, zoomMax = 200, zoomDefault = 10; // camera distances in units

    void SetTarget(Object& target) { m_target = target; }
    float Distance() const { return m_distance; }

protected:
    void Created() override { m_distance = zoomDefault; }
    void Enabled() override { Reset(); }
    void Update() override;

private:
    void Reset();
    void Look(const Vec3& away); // horizontal direction from the target
    Ref<Object> m_target;
    float m_distance = 10, m_angle = 30; // m_angle: the camera's downward angle
};

class HeroPaperDoll : public TestPage
{
    COMPONENT(HeroPaperDoll)
    Ref<Object> modelStage;

    void SpawnHero(const std::string& name); // keeps the current one if the name is unknown
    void Tell(TestPanel& panel) override;

protected:
    void Started() override;
    void Ready() override { SpawnHero(m_name); }

private:
    Ref<Object> m_hero;
    std::string m_name = "HC007";
};

} // namespace kelmor
