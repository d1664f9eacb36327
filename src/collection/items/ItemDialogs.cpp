#include "collection/items/ItemDialogs.h"

#include "platform/Sound.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{

namespace
{
Message<std::string> OnFromItemLinkClicked_{"OnFromItemLinkClicked"};
} // namespace

// ---- selling

void UIInventorySellConfirmPopPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::itemName, &Self::itemStock, &Self::sellCount, &Self::itemInfo, &Self::singlePrice, &Self::sumPrice>();
    type.Button<&Self::btnConfirm>(&Self::Confirm, "ItemSellConfirm");
    type.Text<&Self::btnConfirm>("INVENTORY/SELL");
    type.Button<&Self::btnClose>(&Self::Close);
    type.Button<&Self::btnMax>(&Self::Max);
    type.Text<&Self::btnMax>("INVENTORY/MAX");
    type.Button<&Self::btnAdd>(&Self::Add);
    type.Button<&Self::btnReduce>(&Self::Reduce);
}

void UIInventorySellConfirmPopPanel::Fill(const UIInventoryItemSellInfo& info)
{
    const UIInventoryItemDetail& item = info.itemDetail;
    itemName->SetText(item.thing.name);
    Thing shown = item.thing;
    shown.count = 0;
    itemInfo->Show(shown);
    itemStock->SetText(Text("INVENTORY/OWNED", {std::to_string(item.Quantity())}));
    singlePrice->Show(item.price.Icon(), item.price.amount);
    Set(item.Quantity());
}

void UIInventorySellConfirmPopPanel::Set(int count)
{
    const UIInventoryItemDetail& item = Info().itemDetail;
    m_sellCount = std::clamp(count, 0, item.Quantity());
    sellCount->SetText(std::to_string(m_sellCount));
    sumPrice->Show(item.price.Icon(), UIUtility::NumFormat(m_sellCount * item.price.amount));
    btnAdd->PaintDisabled(m_sellCount >= item.Quantity());
    btnReduce->PaintDisabled(m_sellCount < 1);
    btnConfirm->PaintDisabled(m_sellCount < 1);
}

void UIInventorySellConfirmPopPanel::Confirm()
{
    if (ItemsSnapshot::SellInventoryItem(Info().itemDetail.Id(), m_sellCount)) PlayUISound("get_items");
    Reply(true);
}

// ---- where it is found

void UIItemPlace::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::label, &Self::labelDrop>();
    type.Button<&Self::buttonTarget>(&Self::Go);
    type.Text<&Self::buttonTarget>("INVENTORY/GO");
}

bool UIItemPlace::Show(const ItemPlace& place)
{
    m_link = place.link;
    UIUtility::SetImage(*icon, place.icon);
    label->SetText(place.description);
    labelDrop->SetText(place.dropRateDesc.empty() ? Text() : Text(place.dropRateDesc));
    buttonTarget->SetClickable(place.linkable);
    buttonTarget->PaintDisabled(!place.linkable);
    return true;
}

void UIItemPlace::Go() { SendUp(OnFromItemLinkClicked_, m_link); }

void GameDialogInventoryItemInfo::Describe(Type<Self>& type)
{
    type.Parts<&Self::header, &Self::labelName, &Self::labelOwned, &Self::labelEmpty, &Self::fromTable>();
    type.Text<&Self::labelEmpty>("INVENTORY/NO_SOURCE");
    type.Button<&Self::buttonClose>(&Self::Close);
    type.On(OnFromItemLinkClicked_, &Self::Go);
}

void GameDialogInventoryItemInfo::Fill(const UIInventoryItemFromInfo& info)
{
    const UIInventoryItemDetail& item = info.itemDetail;
    Thing shown = item.thing;
    shown.count = 0;
    header->Show(shown);
    labelName->SetText(item.thing.name);
    labelOwned->SetText(Text("INVENTORY/OWNED", {std::to_string(item.Quantity())}));
    labelEmpty->GetObject().SetActive(item.froms.empty());
    fromTable.Show(item.froms);
}

void GameDialogInventoryItemInfo::Go(const std::string& link)
{
    Close();
    ItemSources::GoTo(link);
}

} // namespace kelmor
