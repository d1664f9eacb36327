#pragma once

#include "engine/Camera.h"
#include "engine/ui/UIPictures.h"

namespace kelmor
{

// A little world of its own, as a picture among others. It stands far below the game's, and is drawn only while it is seen.
class UISceneView : public UITexture
{
    PLAIN_COMPONENT(UISceneView)

protected:
    void Enabled() override;
    void Disabled() override;
    void Destroyed() override;
    bool MakeScene(); // at first need
    Object& Scene() const { return *m_scene; }
    Camera& Eye() const { return *m_camera; }

private:
    Ref<Object> m_scene;
    Ref<Camera> m_camera;
};

} // namespace kelmor
