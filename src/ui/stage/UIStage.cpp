#include "ui/stage/UIStage.h"

#include "engine/Geometry.h"

#include <cmath>

namespace kelmor
{

namespace
{
constexpr float kRoom = 1.25f; // round him, of his height
} // namespace

void UIStage::Destroyed()
{
    Leave();
    UISceneView::Destroyed();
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
    if (!MakeScene()) return;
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
    model->SetParent(&Scene(), Keep::Local);
    model->SetLocalPosition(Vec3(0));
    model->SetLocalRotation(TurnAbout(kUp, 160 + info.viewerRotateAngle));
    const float far = info.boundsY * kRoom / 2 / std::tan(glm::radians(Eye().fieldOfView / 2));
    Eye().GetObject().SetLocalPosition({0, info.boundsY * 0.52f, -far});
    Changed();
}

} // namespace kelmor
