#include "ui/stage/UISceneView.h"

#include "engine/Engine.h"
#include "engine/ui/UIRoot.h"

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

void UISceneView::Fit()
{
    if (m_scene) SetTexture(m_scene->Picture(Diorama::PixelsOf(*this)));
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
