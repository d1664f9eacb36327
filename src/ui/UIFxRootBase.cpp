#include "ui/UIFxRootBase.h"

#include "engine/ui/UIPanel.h"
#include "ui/GameUI.h"

namespace kelmor
{

void UIFxRootBase::Describe(Type<Self>& type) { type.Fields<&Self::fxRoot, &Self::AutoPlayFx>(); }

void UIFxRootBase::Enabled()
{
    On(GameUI::OnDialogOpened, &Self::Opened);
    On(GameUI::OnDialogClosed, &Self::Closed);
    On(GameUI::OnTipsOpen, &Self::Opened);
    On(GameUI::OnTipsClosed, &Self::Closed);
}

void UIFxRootBase::Disabled()
{
    Off(GameUI::OnDialogOpened, &Self::Opened);
    Off(GameUI::OnDialogClosed, &Self::Closed);
    Off(GameUI::OnTipsOpen, &Self::Opened);
    Off(GameUI::OnTipsClosed, &Self::Closed);
}

void UIFxRootBase::Closed()
{
    if (AutoPlayFx && !GameUI::IsAnyDialogOpened()) RevertFx();
}

void UIFxRootBase::HideFx()
{
    if (fxRoot) fxRoot->SetActive(false);
}
void UIFxRootBase::RevertFx()
{
    if (fxRoot) fxRoot->SetActive(true);
}

// ---- ranks

void UIFrameFx::Describe(Type<Self>& type) { type.Fields<&Self::colorRankFxTran, &Self::displayInScroll>(); }

void UIFrameFx::Enabled()
{
    UIFxRootBase::Enabled();
    m_maskByDialog = false;
    if (displayInScroll) Repeat(0, UPDATE_INTERVAL_TIME, &Self::FollowFrame);
}

void UIFrameFx::Disabled()
{
    Cancel(&Self::FollowFrame);
    UIFxRootBase::Disabled();
}

void UIFrameFx::SetColorRank(int rank)
{
    m_colorRank = rank;
    for (std::size_t i = 0; i < colorRankFxTran.size(); ++i)
        if (colorRankFxTran[i]) colorRankFxTran[i]->SetActive(static_cast<int>(i) == rank);
}

void UIFrameFx::HideColorRankFx()
{
    for (const Ref<Object>& effect : colorRankFxTran)
        if (effect) effect->SetActive(false);
}

void UIFrameFx::HideFx()
{
    m_maskByDialog = true;
    HideColorRankFx();
}

void UIFrameFx::RevertFx()
{
    m_maskByDialog = false;
    if (m_colorRank > 0) SetColorRank(m_colorRank);
}

void UIFrameFx::FollowFrame()
{
    if (m_maskByDialog) return;
    if (IsInFrame())
        SetColorRank(m_colorRank);
    else
        HideColorRankFx();
}

bool UIFrameFx::IsInFrame() const
{
    const auto* panel = GetObject().GetAbove<UIPanel>();
    if (!panel || !panel->IsClipping()) return true;
    const Matrix toPanel = glm::inverse(panel->GetObject().ToWorld()) * GetObject().ToWorld();
    return panel->FinalClip().Contains(Vec2(toPanel * Vec4(0, 0, 0, 1)));
}

} // namespace kelmor
