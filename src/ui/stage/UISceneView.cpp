#include "ui/stage/UISceneView.h"

#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Template.h"
#include "engine/ui/UIRoot.h"

#include <cmath>

namespace kelmor
{

bool UISceneView::MakeScene()
{
    if (m_scene) return true;
    if (!RenderTexture::IsSupported()) return false;
    m_scene = Diorama::Make<Diorama>("Scene");
    m_scene->GetObject().SetActive(IsActive());
    Fit();
    return true;
}

Object* UISceneView::Put(const std::string& building, float height)
{
    constexpr float kAway = 38, kAbove = 18, kGround = 8; // leaves room for the ground in front of it
    if (!MakeScene()) return nullptr;
    if (m_building && m_shown != building) {
        m_building->Destroy();
        m_building = nullptr;
    }
    if (!m_building) {
        const TemplatePtr made = FindTemplate(building);
        if (!made) return nullptr;
        m_building = made->Copy(&Scene());
        m_shown = building;
    }
    const float down = std::atan((kAbove - 0.36f * height) / kAway), away = kAway / std::cos(down);
    Eye().fieldOfView = glm::degrees(2 * std::atan((kGround + 0.7f * height) / 2 / away));
    Eye().GetObject().SetLocalPosition({0, kAbove, -kAway});
    Eye().GetObject().SetLocalRotation(TurnAbout(kRight, glm::degrees(down)));
    return m_building.Get();
}

void UISceneView::Fit()
{
    if (m_scene) SetTexture(m_scene->Picture(Diorama::PixelsOf(*this, Quality())));
}

void UISceneView::Enabled()
{
    UITexture::Enabled();
    On(UIRoot::OnScreenResized(), &Self::Fit);
    if (!m_scene) return;
    m_scene->GetObject().SetActive(true);
    Fit();
}

void UISceneView::Disabled()
{
    UITexture::Disabled();
    Off(UIRoot::OnScreenResized(), &Self::Fit);
    if (!m_scene || Engine::IsQuitting()) return;
    m_scene->GetObject().SetActive(false);
    m_scene->ForgetPicture(); // a hidden screen would keep megabytes
    SetTexture(nullptr);
}

void UISceneView::Destroyed()
{
    if (m_scene) m_scene->GetObject().Destroy();
}

} // namespace kelmor
