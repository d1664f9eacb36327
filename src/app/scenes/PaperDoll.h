#pragma once

#include "engine/Camera.h"
#include "ui/tools/TestPanel.h"

// One hero as he fights, on a stage of his own; the mouse's wheel brings him nearer.
//     ./play --scene PaperDoll
namespace kelmor
{

class PaperDollCamera : public Component
{
    COMPONENT(PaperDollCamera)
    static constexpr float zoomMin = 5;
    bool zoomEnabled = true;
    float zoomScale = 20, zoomMax = 200, zoomDefault = 10; // of the distance, in units

    void SetTarget(Object& target) { m_target = target; }
    float Distance() const { return m_distance; }

protected:
    void Created() override { m_distance = zoomDefault; }
    void Enabled() override { Reset(); }
    void Update() override;

private:
    void Reset();
    void Look(const Vec3& away); // from the target's place, level
    Ref<Object> m_target;
    float m_distance = 10, m_angle = 30; // how far the view tilts down
};

class HeroPaperDoll : public TestPage
{
    COMPONENT(HeroPaperDoll)
    Ref<Object> modelStage;

    void SpawnHero(const std::string& name); // another one stays if there is nobody of this name
    Object* Hero() const { return m_hero.Get(); }
    void Tell(TestPanel& panel) override;

protected:
    void Started() override;
    void Ready() override { SpawnHero(m_name); }

private:
    Ref<Object> m_hero;
    std::string m_name = "HC007";
};

} // namespace kelmor
