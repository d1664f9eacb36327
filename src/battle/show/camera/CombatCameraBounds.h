#pragma once

#include "engine/Object.h"

namespace kelmor
{

// In a battlefield, with a collider as large as the ground that the camera may look at: in the fight, or before it.
class CombatCameraBounds : public Component
{
    COMPONENT(CombatCameraBounds)
    enum class BoundsType
    {
        Normal,
        Deploy
    };
    BoundsType boundsType = BoundsType::Normal;

protected:
    void Update() override; // until there is a camera; then its object has done its work
};

} // namespace kelmor
