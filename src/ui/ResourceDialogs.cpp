#include "ui/ResourceDialogs.h"

#include "player/Price.h"
#include "ui/UIUtility.h"

namespace kelmor
{

// ---- a price

void GameDialogStoreRefreshConfirmation::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelMsg, &Self::cost>();
    type.Button<&Self::buttonCancel>(&Self::Cancel);
    type.Button<&Self::buttonConfirm>(&Self::Confirm);
    type.Text<&Self::buttonCancel>("CANCEL");
    type.Text<&Self::buttonConfirm>("CONFIRM");
}

void GameDialogStoreRefreshConfirmation::Fill(const UIStoreRefreshConfirmationInfo& info)
{
    labelTitle->SetText(info.title);
    labelMsg->SetText(info.content);
    cost->Show(info.costIcon, info.cost, !info.canOffer);
    buttonConfirm->SetClickable(info.canOffer);
}

void GameDialogStoreRefreshConfirmation::Confirm()
{
    if (Info().canOffer) Reply(true);
}

// ---- several things

void GameDialogResourceCostConfirm::Describe(Type<Self>& type)
{
    type.Parts<&Self::titleValue, &Self::descValue>();
    type.Part<&Self::items>([](Self&, UIRows<UIThingCell>& items) { items.centered = true; });
    type.Button<&Self::btnCancel>(&Self::Cancel);
    type.Button<&Self::btnOkay>(&Self::Okay);
}

void GameDialogResourceCostConfirm::Fill(const UIResourceCostSnapshot& info)
{
    titleValue->SetText(info.title);
    descValue->SetText(info.content);
    btnOkay->SetText(info.confirmText.IsEmpty() ? "YES" : info.confirmText);
    btnCancel->SetText(info.noText.IsEmpty() ? "NO" : info.noText);
    items.Show(info.items);
}

// ---- too little

void GameDialogResourceRecharge::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::desc, &Self::additionalDesc>();
    type.Button<&Self::btnCancel>(&Self::Cancel);
    type.Button<&Self::btnOK>(&Self::Okay);
    type.Text<&Self::labelTitle>("RECHANGE_TITLE");
    type.Text<&Self::btnCancel>("CANCEL");
    type.Text<&Self::btnOK>("RECHANGE_CONFIRM");
}

void GameDialogResourceRecharge::Fill(const UIResourceRechargeInfo& info)
{
    desc->SetText(info.desc);
    UIUtility::SetLocalOrHide(*additionalDesc, info.additionalDesc);
}

void GameDialogResourceRecharge::Okay()
{
    const proto::GameThing thing = Info().thing;
    Reply(true);
    if (thing != proto::GameNone) OnMoreWanted()({.thing = thing}, std::string(kFromRecharge));
}

void GameDialogLackForResource::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelContent>();
    type.Part<&Self::resource>(ShowsTip(&Self::ExplainResource));
    type.Button<&Self::buttonConfirm>(&Self::Confirm);
}

void GameDialogLackForResource::Fill(const UILackForResourceInfo& info)
{
    labelTitle->SetText(info.title.IsEmpty() ? "MESSAGE" : info.title);
    labelContent->SetText(info.content);
    buttonConfirm->SetText(info.confirmStr.IsEmpty() ? "CONFIRM" : info.confirmStr);
    resource->Show(ThingOf(info.resource, 0).icon, fmt::format("{}/{}", info.resourceCount, info.resourceCapacity));
}

Tip GameDialogLackForResource::ExplainResource()
{
    const auto tip = Things::Of(Info().resource).tip;
    return tip ? UIResTipsInfo{tip(ThingOf(Info().resource, 0))} : Tip();
}

} // namespace kelmor
