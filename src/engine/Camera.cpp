#include "engine/Camera.h"

#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/draw/RenderTexture.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/quaternion.hpp>
#include <glm/trigonometric.hpp>

namespace kelmor
{

namespace
{
std::vector<Camera*> s_cameras;

void FollowCameras()
{
    for (const Camera* camera : s_cameras)
        if (camera->Target()) camera->Target()->Follow(*camera);
}

[[maybe_unused]] const bool s_inFrame = [] {
    Engine::AddToFrame(FrameStep::Draw, &FollowCameras);
    return true;
}();
} // namespace

void Camera::Describe(Type<Self>& type)
{
    type.Fields<&Self::depth, &Self::layers, &Self::clear, &Self::background, &Self::fieldOfView, &Self::isOrthographic,
                &Self::orthographicSize, &Self::nearest, &Self::farthest, &Self::area>();
}

void Camera::Enabled() { s_cameras.push_back(this); }
void Camera::Disabled() { std::erase(s_cameras, this); }

std::vector<Camera*> Camera::All()
{
    std::vector<Camera*> cameras = s_cameras;
    std::stable_sort(cameras.begin(), cameras.end(), [](const Camera* a, const Camera* b) { return a->depth < b->depth; });
    return cameras;
}

Camera* Camera::Main()
{
    for (Camera* camera : s_cameras)
        if (camera->GetObject().Tag() == "MainCamera") return camera;
    return nullptr;
}

Camera* Camera::Drawing(int layer)
{
    Camera* found = nullptr;
    for (Camera* camera : s_cameras)
        if (camera->layers >> layer & 1 && (!found || camera->depth >= found->depth)) found = camera;
    return found;
}

void Camera::SetTarget(std::shared_ptr<RenderTexture> target) { m_target = std::move(target); }

void Camera::DrawOnce()
{
    if (m_target) m_target->Draw(*this);
}

Rect Camera::PixelRect() const
{
    const Vec2 size = m_target ? m_target->Size() : Vec2(Device::Facts().screenWidth, Device::Facts().screenHeight);
    return {area.x * size.x, area.y * size.y, area.width * size.x, area.height * size.y};
}

float Camera::Aspect() const
{
    if (aspect) return *aspect;
    const Rect pixels = PixelRect();
    return pixels.IsEmpty() ? 1 : pixels.width / pixels.height;
}

const Matrix& Camera::ViewMatrix() const
{
    const Object& object = GetObject();
    if (const std::uint32_t moves = object.Moves(); moves != m_viewFor) {
        // Ignores the scale, so that a camera below a scaled object still uses world units.
        Matrix place = glm::mat4_cast(object.Rotation());
        place[3] = Vec4(object.Position(), 1);
        m_view = glm::inverse(place);
        m_viewFor = moves;
    }
    return m_view;
}

float Camera::Magnification() const
{
    return isOrthographic ? 0.5f / std::max(orthographicSize, 1e-4f)
                          : 0.5f / std::tan(glm::radians(std::clamp(fieldOfView, 1.0f, 179.0f)) / 2);
}

Vec3 Camera::WorldToViewport(const Vec3& point) const
{
    const Vec3 seen = ToView(point);
    const float away = isOrthographic ? 1 : std::abs(seen.z) < 1e-5f ? 1e-5f : seen.z;
    const float scale = Magnification() / away;
    return {0.5f + seen.x * scale / Aspect(), 0.5f + seen.y * scale, seen.z};
}

Vec3 Camera::ViewportToWorld(const Vec3& point) const
{
    const float scale = Magnification() / (isOrthographic ? 1 : point.z);
    const Vec3 seen{(point.x - 0.5f) * Aspect() / scale, (point.y - 0.5f) / scale, point.z};
    return GetObject().Position() + GetObject().Rotation() * seen;
}

Vec3 Camera::WorldToScreen(const Vec3& point) const
{
    const Vec3 share = WorldToViewport(point);
    const Rect pixels = PixelRect();
    return {pixels.x + share.x * pixels.width, pixels.y + share.y * pixels.height, share.z};
}

Vec3 Camera::ScreenToViewport(const Vec3& point) const
{
    const Rect pixels = PixelRect();
    if (pixels.IsEmpty()) return {0, 0, point.z};
    return {(point.x - pixels.x) / pixels.width, (point.y - pixels.y) / pixels.height, point.z};
}

Vec3 Camera::ScreenToWorld(const Vec3& point) const { return ViewportToWorld(ScreenToViewport(point)); }

Ray Camera::ViewportRay(Vec2 point) const
{
    const Vec3 start = ViewportToWorld({point, std::max(nearest, 1e-3f)});
    if (isOrthographic) return {start, GetObject().Rotation() * Vec3(0, 0, 1)};
    return {start, glm::normalize(start - GetObject().Position())};
}

Ray Camera::ScreenRay(Vec2 point) const { return ViewportRay(Vec2(ScreenToViewport({point, 0}))); }

} // namespace kelmor
