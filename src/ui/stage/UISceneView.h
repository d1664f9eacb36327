#pragma once

#include "engine/ui/UIPictures.h"
#include "ui/stage/Diorama.h"

namespace kelmor
{

// A widget that shows a small scene. The scene exists as long as the widget and isn't updated while the widget is hidden.
class UISceneView : public UITexture
{
    PLAIN_COMPONENT(UISceneView)

protected:
    void Enabled() override;
    void Disabled() override;
    void Destroyed() override;
    void SizeChanged() override { Fit(); }
    virtual std::optional<float> Quality() const { return {}; } // of the picture; see Diorama::PixelsOf
    bool MakeScene();                                           // creates the scene at first use
    // Adds a building from its template, scaled to this height and seen from above. Null if it can't be created.
    Object* Put(const std::string& building, float height);
    Object& Scene() const { return m_scene->GetObject(); }
    Camera& Eye() const { return m_scene->Eye(); }

private:
    void Fit();
    Ref<Diorama> m_scene;
    Ref<Object> m_building;
    std::string m_shown; // template of the building
};

} // namespace kelmor
