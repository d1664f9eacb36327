#pragma once

#include "engine/Object.h"

namespace kelmor
{

// Limits the ground that the camera can look at, during the battle or before it, to the collider on the same object.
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
    void Update() override; // waits for the camera, then deactivates the object
};

} // namespace kelmor
