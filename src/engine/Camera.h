#pragma once

#include "engine/Color.h"
#include "engine/Object.h"
#include "engine/Rect.h"
#include "engine/Space.h"

#include <optional>

namespace kelmor
{

class RenderTexture;

// A camera that looks along its object's z axis. All results are also available without a window. Screen points are in pixels
// from the bottom left, viewport points in fractions of the camera's rectangle. Their z is the distance from the camera.
class Camera : public Component
{
    COMPONENT(Camera)

    float depth = 0; // cameras with a higher depth draw later, over the others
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

    float fieldOfView = 60; // vertical, in degrees
    bool isOrthographic = false;
    float orthographicSize = 5; // half the height, in units
    float nearest = 0.3f, farthest = 1000;
    Rect area{0, 0, 1, 1};       // fraction of the screen, from the bottom left
    std::optional<float> aspect; // empty: that of the rectangle

    // If set, the camera shows only this object and its children, in a separate light that doesn't depend on the weather in the
    // world.
    Ref<Object> stage;

    // Draws into a texture instead of the screen. If that texture no longer exists, the camera draws nothing.
    void SetTarget(std::shared_ptr<RenderTexture> target);
    const std::shared_ptr<RenderTexture>& Target() const { return m_target; }
    void DrawOnce(); // draws into the target now, even if the camera is disabled

    float Aspect() const;
    Rect PixelRect() const; // in pixels from the bottom left
    Vec3 WorldToViewport(const Vec3& point) const;
    Vec3 ViewportToWorld(const Vec3& point) const;
    Vec3 WorldToScreen(const Vec3& point) const;
    Vec3 ScreenToWorld(const Vec3& point) const;
    Vec3 ScreenToViewport(const Vec3& point) const;
    Ray ViewportRay(Vec2 point) const;
    Ray ScreenRay(Vec2 point) const;
    // Converts a point to the camera's axes: right, up, forward.
    Vec3 ToView(const Vec3& point) const { return Vec3(ViewMatrix() * Vec4(point, 1)); }
    const Matrix& ViewMatrix() const;
    // Height of one unit at distance 1, in fractions of the viewport. For orthographic cameras the distance doesn't matter.
    float Magnification() const;

    static Camera* Main();             // the active one tagged "MainCamera"
    static Camera* Drawing(int layer); // the camera with the highest depth that draws this layer
    static std::vector<Camera*> All(); // active ones, in drawing order

protected:
    void Enabled() override;
    void Disabled() override;

private:
    std::shared_ptr<RenderTexture> m_target;
    mutable Matrix m_view{1};
    mutable std::uint32_t m_viewFor = ~0u;
};

} // namespace kelmor
