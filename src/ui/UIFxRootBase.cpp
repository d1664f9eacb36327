#include "ui/UIFxRootBase.h"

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

} // namespace kelmor
