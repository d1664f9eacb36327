#pragma once

#include "engine/Camera.h"
#include "engine/draw/RenderTexture.h"

namespace kelmor
{

class UIWidget;

// A little world of its own before a camera that draws it into a picture, for widgets to show. It stands far below the game's,
// in a light of its own, and is drawn only when it has changed and somebody looks.
//     m_scene = Diorama::Make<Diorama>("Shop");
//     SetTexture(m_scene->Picture(Diorama::PixelsOf(*this)));
class Diorama : public Component
{
    PLAIN_COMPONENT(Diorama)
    template <class T>
    static T& Make(std::string name)
    {
        return MakeRoot(std::move(name)).template Add<T>();
    }
    Camera& Eye() const { return *m_eye; }
    // So many pixels large, at least 32; null where the device has none. The same size again keeps it.
    const std::shared_ptr<RenderTexture>& Picture(Vec2 pixels);
    void ForgetPicture(); // nobody looks for now
    // As large as the widget comes out on the screen.
    static Vec2 PixelsOf(const UIWidget& widget);
    // How far somebody reaches to the side and upwards, with all that he holds.
    static Vec2 ReachOf(const Object& model);

protected:
    void Created() override;

private:
    static Object& MakeRoot(std::string name);
    Ref<Camera> m_eye;
    std::shared_ptr<RenderTexture> m_picture;
};

} // namespace kelmor
