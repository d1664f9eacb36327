#pragma once

#include "engine/CameraPathAnimator.h"

#include <string_view>

namespace kelmor
{

// The paths of the camera over a battlefield, by the names of their objects. Ignores upper and lower case.
class CameraPathMgr
{
public:
    static void AddCameraPath(std::string_view name, CameraPathAnimator& path); // replaces a path of the same name
    static CameraPathAnimator* GetAnimPath(std::string_view name);              // null if there is none
};

// Registers the CameraPathAnimator on the same object.
class CameraPathLocator : public Component
{
    PLAIN_COMPONENT(CameraPathLocator)

protected:
    void Enabled() override;
};

} // namespace kelmor
