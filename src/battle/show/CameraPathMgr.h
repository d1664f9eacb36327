#pragma once

#include "engine/CameraPathAnimator.h"

#include <string_view>

namespace kelmor
{

// The camera's ways over a battlefield, by the names of their objects; upper and lower case are the same.
class CameraPathMgr
{
public:
    static void AddCameraPath(std::string_view name, CameraPathAnimator& path); // the latest of a name counts
    static CameraPathAnimator* GetAnimPath(std::string_view name);              // null: there is none, or it has gone
};

// On a path that can be found.
class CameraPathLocator : public Component
{
    PLAIN_COMPONENT(CameraPathLocator)

protected:
    void Enabled() override;
};

} // namespace kelmor
