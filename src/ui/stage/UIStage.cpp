#include "ui/stage/UIStage.h"

#include "engine/Camera.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Renderer.h"
#include "engine/draw/RenderTexture.h"

#include <cmath>

namespace kelmor
{

namespace
{
constexpr float kBelow = -5000, kApart = 100; // where no other camera looks, and no stage sees the next
constexpr float kLens = 28;                   // degrees: as one looks at a person
constexpr float kRoom = 1.25f;                // round him, of his height
int s_stages = 0;
} // namespace

void UIStage::Build()
{
    Object& scene = Object::Make("Stage");
    scene.SetLocalPosition({static_cast<float>(s_stages++ % 100) * kApart, kBelow, 0});
    m_scene = scene;
    Object& eye = Object::Make("eye", &scene);
    m_camera = eye;
    auto& camera = eye.Add<Camera>();
    camera.clear = Camera::Clear::Plain;
    camera.background = kClear;
    camera.fieldOfView = kLens;
    camera.farthest = kApart / 2;
    const auto texture = RenderTexture::Make("stage", static_cast<int>(Width()), static_cast<int>(Height()));
    if (!texture) return;
    texture->Follow(camera);
    camera.SetTarget(texture);
    SetTexture(texture);
}

void UIStage::Enabled()
{
    UITexture::Enabled();
    if (m_scene) m_scene->SetActive(true);
}

void UIStage::Disabled()
{
    UITexture::Disabled();
    if (m_scene && !Engine::IsQuitting()) m_scene->SetActive(false);
}

void UIStage::Destroyed()
{
    Leave();
    if (m_scene) m_scene->Destroy();
}

void UIStage::Leave()
{
    if (m_loader) m_loader->Cancel();
    m_loader = {};
    if (m_model) CharacterDef::Unload(*m_model);
    m_model = {};
}

void UIStage::Show(StageWish wish)
{
    if (wish == m_wish) return;
    m_wish = std::move(wish);
    if (m_loader) m_loader->Cancel();
    m_loader = {};
    if (m_wish.name.empty()) return Leave();
    if (!m_scene) Build();
    // Whoever stands there stays until the next one has come.
    m_loader = CharacterLoader::BeginLoad(m_wish.name, m_wish.as,
                                          [self = Ref<UIStage>(*this)](const Ref<Object>& model, bool) {
                                              if (self)
                                                  self->Arrived(model);
                                              else if (model)
                                                  CharacterDef::Unload(*model);
                                          },
                                          {.awakeningType = m_wish.awakeningType});
}

void UIStage::Arrived(const Ref<Object>& model)
{
    m_loader = {};
    Leave();
    if (!model) return;
    m_model = model;
    const CharacterDef::Info& info = CharacterDef::GetInfo(m_wish.name);
    model->SetParent(m_scene.Get(), Keep::Local);
    model->SetLocalPosition(Vec3(0));
    model->SetLocalRotation(TurnAbout(kUp, 160 + info.viewerRotateAngle));
    const float far = info.boundsY * kRoom / 2 / std::tan(glm::radians(kLens / 2));
    m_camera->SetLocalPosition({0, info.boundsY * 0.52f, -far});
    Changed();
}

} // namespace kelmor
