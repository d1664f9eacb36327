#include "ui/stage/UIStage.h"

#include "engine/Engine.h"
#include "engine/ui/UITouch.h"
#include "engine/ui/UITweens.h"

namespace kelmor
{

void UIStage::Describe(Type<Self>& type)
{
    type.Fields<&Self::viewer, &Self::air>();
    type.On(OnDrag_, &Self::Turn);
}

void UIStage::Show(StageWish wish)
{
    m_wish = std::move(wish);
    if (IsActive()) SetUp();
}

void UIStage::Enabled()
{
    UITexture::Enabled();
    On(UIRoot::OnScreenResized(), &Self::Fit);
    SetUp();
}

void UIStage::Disabled()
{
    UITexture::Disabled();
    Off(UIRoot::OnScreenResized(), &Self::Fit);
    Cancel(&Self::SetUp);
    if (Engine::IsQuitting()) return;
    SetTexture(nullptr);
    if (!m_stage) return;
    Off(m_stage->onShown, &Self::Appear);
    m_stage->ForgetPicture();
    Stages::Return(*m_stage);
    m_stage = nullptr;
}

void UIStage::SetUp()
{
    Cancel(&Self::SetUp);
    if (!m_stage) {
        if (m_wish.name.empty()) return;
        m_stage = Stages::Borrow(viewer, m_wish.name);
        if (!m_stage) return Later(0, &Self::SetUp); // as soon as one is free
        Fit();
        const bool isThere = m_stage->Wish() == m_wish && !m_stage->IsLoading();
        On(m_stage->onShown, &Self::Appear);
        m_stage->Enter(m_wish);
        if (isThere && Model()) Arrived();
        return;
    }
    m_stage->Show(m_wish);
}

void UIStage::Appear()
{
    if (viewer == "HeroTutorialViewer") {
        SetAlpha(0);
        Tweens::Fade(GetObject(), 1, {.seconds = 0.5, .ease = Ease::InOutSine, .name = "Crossfade"});
    }
    Arrived();
}

void UIStage::Fit()
{
    if (!m_stage) return;
    m_stage->filled = Vec2(1) - 2.0f * air / Size();
    SetTexture(m_stage->Picture(Diorama::PixelsOf(*this)));
    if (Model()) m_stage->Arrange(); // the stage's last user may have had a picture of another shape
}

void UIStage::SetMoving(bool moves)
{
    if (m_stage) m_stage->SetMoving(moves);
}

void UIStage::Cheer()
{
    if (m_stage) m_stage->Cheer();
}

// A swipe across the whole picture is a full turn.
void UIStage::Turn(const Vec2& pixels)
{
    const UIRoot* root = UIRoot::Above(GetObject());
    if (m_stage) m_stage->Turn(-360 * pixels.x * (root ? root->UnitsPerPixel() : 1) / Width());
}

} // namespace kelmor
