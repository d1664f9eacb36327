#pragma once

#include "battle/abilities/Ability.h"
#include "engine/Camera.h"

namespace kelmor
{

// Keeps the fight in sight: as near as it can with everybody in the picture, and nobody under the cards. A close-up goes to
// who casts and whom he aims at; great blows shake it.
class CombatCamera : public Component, public IAbilityCamera
{
    PLAIN_COMPONENT(CombatCamera)
    static void Watch(); // on the scene's main camera

    void Begin(ICombatObject& caster, const AbilityDataFXPack& look, const Targets& targets) override;
    void End(std::function<void()> whenOver) override;
    void Shake(ScreenShakeSize size) override;

protected:
    void Created() override;
    void LateUpdate() override;
    void Destroyed() override;

private:
    std::vector<Vec3> Interest() const; // what has to be seen
    Vec3 PlaceFor(const std::vector<Vec3>& points) const;
    Ref<Camera> m_camera;
    Vec3 m_place{0}; // without the shaking
    bool m_isPlaced = false;
    std::vector<Vec3> m_closeUp;
    float m_shake = 0; // units
};

} // namespace kelmor
