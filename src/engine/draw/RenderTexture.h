#pragma once

#include "engine/draw/Texture.h"

namespace kelmor
{

class Camera;

// What a camera sees, for widgets to show.
class RenderTexture final : public Texture
{
public:
    // Null where the device has none.
    static std::shared_ptr<RenderTexture> Make(std::string name, int width, int height, int depthBits = 16,
                                               bool hasAlpha = true);
    static void SetSupported(bool supported);
    static bool IsSupported();

    bool IsEmblem() const override { return false; }
    Vec2 Size() const override { return Vec2(m_width, m_height); }
    int DepthBits() const { return m_depthBits; }
    bool HasAlpha() const { return m_hasAlpha; }

    void Draw(const Camera& camera);
    void Paint(Canvas& canvas, const Rect& to) const override;
    std::uint32_t Edition() const override { return m_edition; }

private:
    RenderTexture(std::string name, int width, int height, int depthBits, bool hasAlpha);
    int m_width, m_height, m_depthBits;
    bool m_hasAlpha;
    std::unique_ptr<Picture> m_seen; // made when first drawn
    std::uint32_t m_edition = 0;
};

} // namespace kelmor
