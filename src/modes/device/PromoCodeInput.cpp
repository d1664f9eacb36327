#include "modes/device/PromoCodeInput.h"

#include "engine/Text.h"
#include "modes/events/PromoCodeMgr.h"

namespace kelmor
{

void GameDialogPromoCodeInput::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::prompt, &Self::input>();
    type.Button<&Self::btnConfirm>(&Self::Redeem, "PromoCodeConfirm");
    type.Button<&Self::btnCancel>(&Self::Close);
    type.Text<&Self::title>("PROMOCODE/PROMO_CODE_TITLE");
    type.Text<&Self::prompt>("PROMOCODE/PROMO_CODE_PROMPT");
    type.Text<&Self::btnConfirm>("PROMOCODE/REDEEM");
    type.Text<&Self::btnCancel>("CANCEL");
}

void GameDialogPromoCodeInput::Created()
{
    btnCancel->TakeBackKey();
    On(input->onChanged, &Self::Typed);
    On(input->onSubmit, &Self::Submit);
}

void GameDialogPromoCodeInput::OnOpen(const Passby&)
{
    input->SetSilently("");
    Typed();
}

void GameDialogPromoCodeInput::Typed()
{
    const bool isEmpty = Trim(input->Value()).empty();
    btnConfirm->SetClickable(!isEmpty);
}

// Only one request at a time, because a second one would fail with "already used".
void GameDialogPromoCodeInput::Redeem()
{
    if (!m_asked.IsDone()) return;
    m_asked = PromoCodeMgr::HandleUsePromoCodeReq(std::string(Trim(input->Value())), proto::UPCS_NORMAL);
}

} // namespace kelmor
