#pragma once

#include "proto/shared.pb.h"

#include <functional>

namespace kelmor
{

// Leads the eye over the field before a fight. Without one the player begins at once.
class IFieldCamera
{
public:
    enum class Walk
    {
        Attack, // replays, too
        Defence,
        Tutorial,
        Chess
    };
    virtual ~IFieldCamera() = default;
    // False: the scene has no camera path, and neither function is called. Otherwise each is called once: when the interface
    // can be shown, and when the camera has arrived.
    virtual bool BeginDeploy(Walk walk, std::function<void()> onWalkAlmostDone, std::function<void()> onWalkEnd) = 0;
    virtual void EndDeploy() = 0;                   // the fight begins
    virtual void ShowWinners(proto::Team team) = 0; // a close-up after the end of the fight
    inline static IFieldCamera* s_current = nullptr;
};

} // namespace kelmor
