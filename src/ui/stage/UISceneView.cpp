#include "ui/stage/UISceneView.h"

#include "engine/Engine.h"
#include "engine/draw/RenderTexture.h"

namespace kelmor
{

namespace
{
constexpr float kBelow = -5000, kApart = 100; // where no other camera looks, and no scene sees the next
constexpr float kLens = 28;                   // degrees: as one looks at a person
int s_scenes = 0;
} // namespace

bool UISceneView::MakeScene()
{
    if (m_scene) return true;
    const auto texture = RenderTexture::Make("stage", static_cast<int>(Width()), static_cast<int>(Height()));
    if (!texture) return false;
    Object& scene = Object::Make("Stage");
    scene.SetLocalPosition({static_cast<float>(s_scenes++ % 100) * kApart, kBelow, 0});
    scene.SetActive(IsActive());
    m_scene = scene;
    auto& camera = Object::Make("eye", &scene).Add<Camera>();
    camera.clear = Camera::Clear::Plain;
    camera.background = kClear;
    camera.fieldOfView = kLens;
    camera.farthest = kApart / 2;
    texture->Follow(camera);
    camera.SetTarget(texture);
    m_camera = camera;
    SetTexture(texture);
    return true;
}

void UISceneView::Enabled()
{
    UITexture::Enabled();
    if (m_scene) m_scene->SetActive(true);
}

void UISceneView::Disabled()
{
    UITexture::Disabled();
    if (m_scene && !Engine::IsQuitting()) m_scene->SetActive(false);
}

void UISceneView::Destroyed()
{
    if (m_scene) m_scene->Destroy();
}

} // namespace kelmor
