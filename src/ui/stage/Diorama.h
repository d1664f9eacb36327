#pragma once

#include "engine/Camera.h"
#include "engine/draw/RenderTexture.h"

#include <optional>

namespace kelmor
{

class UIWidget;

// A small scene with its own camera and light, drawn into a picture for widgets. It is placed far below the game's world, and
// drawn only if it has changed and is visible.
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
    // The picture in this size, at least 32 pixels. Null if the device doesn't support it. Reused if the size is the same.
    const std::shared_ptr<RenderTexture>& Picture(Vec2 pixels);
    void ForgetPicture(); // call when it isn't visible any more
    // The size of the picture for a widget: its pixels on the screen, times the quality (by default
    // "3DCharacterQualityFactor").
    static Vec2 PixelsOf(const UIWidget& widget, std::optional<float> quality = {});
    // The extent of a character to the side and upwards, including equipment. `spread`: by how much the camera's view widens
    // per unit of distance, to the side and upwards. What stands out towards the camera looks larger and then counts for more.
    static Vec2 ReachOf(const Object& model, Vec2 spread = Vec2(0));

protected:
    void Created() override;

private:
    static Object& MakeRoot(std::string name);
    Ref<Camera> m_eye;
    std::shared_ptr<RenderTexture> m_picture;
};

} // namespace kelmor
