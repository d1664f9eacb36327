#pragma once

#include "engine/Color.h"
#include "engine/Object.h"
#include "engine/Rect.h"
#include "engine/Space.h"

#include <optional>

namespace kelmor
{

class RenderTexture;

// Looks along its object's z. Everything can be read back without a window. Screen points are pixels from the bottom left,
// viewport points shares of the camera's rectangle; their z is the distance in front of the camera.
class Camera : public Component
{
    COMPONENT(Camera)

    float depth = 0; // higher ones draw later, over the others
    LayerMask layers = kAllLayers;
    enum class Clear
    {
        Sky,
        Plain,
        DepthOnly,
        Nothing
    };
    Clear clear = Clear::Sky;
    Color background = Color::Hex(0x314D79);

    float fieldOfView = 60; // vertical
    bool isOrthographic = false;
    float orthographicSize = 5; // half the height
    float nearest = 0.3f, farthest = 1000;
    Rect area{0, 0, 1, 1};       // the part of the screen, from the bottom left
    std::optional<float> aspect; // none: that of its rectangle

    // Sees only what stands on this object, in a light of its own: whatever the weather in the world, and however much moves
    // there.
    Ref<Object> stage;

    // A camera with a target draws nothing on the screen. One that lost its texture draws nothing at all.
    void SetTarget(std::shared_ptr<RenderTexture> target);
    const std::shared_ptr<RenderTexture>& Target() const { return m_target; }
    void DrawOnce(); // into its target, now, even while it is off

    float Aspect() const;
    Rect PixelRect() const; // from the bottom left
    Vec3 WorldToViewport(const Vec3& point) const;
    Vec3 ViewportToWorld(const Vec3& point) const;
    Vec3 WorldToScreen(const Vec3& point) const;
    Vec3 ScreenToWorld(const Vec3& point) const;
    Vec3 ScreenToViewport(const Vec3& point) const;
    Ray ViewportRay(Vec2 point) const;
    Ray ScreenRay(Vec2 point) const;
    // Where a point lies seen from the camera: to the right, up, forward.
    Vec3 ToView(const Vec3& point) const { return Vec3(ViewMatrix() * Vec4(point, 1)); }
    const Matrix& ViewMatrix() const;
    // Viewport height of one unit at distance 1; orthographic: at any distance.
    float Magnification() const;

    static Camera* Main();             // the active one tagged "MainCamera"
    static Camera* Drawing(int layer); // of the highest depth
    static std::vector<Camera*> All(); // active ones, in the order in which they draw

protected:
    void Enabled() override;
    void Disabled() override;

private:
    std::shared_ptr<RenderTexture> m_target;
    mutable Matrix m_view{1};
    mutable std::uint32_t m_viewFor = ~0u;
};

} // namespace kelmor
