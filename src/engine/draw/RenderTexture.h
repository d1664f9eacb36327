#pragma once

#include "engine/Camera.h"
#include "engine/draw/Texture.h"

namespace kelmor
{

// What a camera sees, for widgets to show.
class RenderTexture final : public Texture
{
public:
    // Null where the device has none.
    static std::shared_ptr<RenderTexture> Make(std::string name, int width, int height, bool hasAlpha = true);
    static void SetSupported(bool supported);
    static bool IsSupported();

    bool IsEmblem() const override { return false; }
    Vec2 Size() const override { return Vec2(m_width, m_height); }

    // From now on it shows what this camera sees, as of each frame. Drawn only when somebody looks at it.
    void Follow(const Camera& camera);
    void Draw(const Camera& camera); // once, now
    void Paint(Canvas& canvas, const Rect& to) const override;

private:
    RenderTexture(std::string name, int width, int height, bool hasAlpha);
    void Refresh() const;
    int m_width, m_height;
    bool m_hasAlpha;
    mutable std::unique_ptr<Picture> m_seen; // made when first drawn
    mutable Ref<const Camera> m_camera;      // whose picture is out of date
    std::uint64_t m_changes = 0;
};

} // namespace kelmor
