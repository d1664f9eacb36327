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
        Tutorial
    };
    virtual ~IFieldCamera() = default;
    // False: there is no way for it here, and neither call comes. Else each comes once: when the player may see what he can
    // do, and when it has arrived.
    virtual bool BeginDeploy(Walk walk, std::function<void()> onWalkAlmostDone, std::function<void()> onWalkEnd) = 0;
    virtual void EndDeploy() = 0;                   // the fight begins
    virtual void ShowWinners(proto::Team team) = 0; // it has ended: from close by, until something else begins
    inline static IFieldCamera* s_current = nullptr;
};

} // namespace kelmor
