#pragma once

#include "engine/Camera.h"
#include "engine/draw/Texture.h"

namespace kelmor
{

// A texture that shows the picture of a camera.
class RenderTexture final : public Texture
{
public:
    // Returns null if the device doesn't support it.
    static std::shared_ptr<RenderTexture> Make(std::string name, int width, int height, bool hasAlpha = true);
    static void SetSupported(bool supported); // not used yet: for devices that can't render to textures
    static bool IsSupported();

    bool IsEmblem() const override { return false; }
    Vec2 Size() const override { return Vec2(m_width, m_height); }

    // From now on shows what this camera sees in each frame. It is only drawn when it is visible.
    void Follow(const Camera& camera);
    void Draw(const Camera& camera); // draws one picture now
    void Paint(Canvas& canvas, const Rect& to) const override;
    PictureRef Finished(Vec2 pixels) const override;

private:
    RenderTexture(std::string name, int width, int height, bool hasAlpha);
    void Refresh() const;
    int m_width, m_height;
    bool m_hasAlpha;
    mutable std::shared_ptr<Picture> m_seen; // created at the first drawing
    mutable Ref<const Camera> m_camera;      // the camera to draw with when the picture is next needed
    std::uint64_t m_changes = 0;
};

} // namespace kelmor
