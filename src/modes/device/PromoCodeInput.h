#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIInput.h"
#include "engine/ui/UIPictures.h"
#include "net/Pending.h"
#include "ui/Screens.h"

namespace kelmor
{

// Lets the player enter a promotion code. Stays open until a code is accepted.
class GameDialogPromoCodeInput : public Component, public IGameDialog
{
    COMPONENT(GameDialogPromoCodeInput)
    Ref<UILabel> title, prompt;
    Ref<UIInput> input;
    Ref<UIButton> btnConfirm, btnCancel;

    void OnOpen(const Passby&) override;

protected:
    void Created() override;

private:
    void Typed();
    void Submit() { btnConfirm->GetObject().Tell(OnClick_); }
    void Redeem();
    Outcome<Answer> m_asked;
};

} // namespace kelmor
