#pragma once

#include "engine/ui/UIPictures.h"
#include "ui/stage/Diorama.h"

namespace kelmor
{

// A little world of its own, as a picture among others. It is there as long as the widget, and rests while that is hidden.
class UISceneView : public UITexture
{
    PLAIN_COMPONENT(UISceneView)

protected:
    void Enabled() override;
    void Disabled() override;
    void Destroyed() override;
    void SizeChanged() override { Fit(); }
    bool MakeScene(); // at first need
    // One building of that height, made from its template, seen from in front and above. Null: there can be none.
    Object* Put(const std::string& building, float height);
    Object& Scene() const { return m_scene->GetObject(); }
    Camera& Eye() const { return m_scene->Eye(); }

private:
    void Fit();
    Ref<Diorama> m_scene;
    Ref<Object> m_building;
    std::string m_shown; // its template
};

} // namespace kelmor
