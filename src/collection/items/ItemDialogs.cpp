#include "collection/items/ItemDialogs.h"

#include "platform/Sound.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{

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

namespace
{
struct ItemToFind final : PassbyRecord
{
    explicit ItemToFind(std::string item) : item(std::move(item)) {}
    std::string item;
};
} // namespace

void GameDialogInventoryItemInfo::Describe(Type<Self>& type) { type.Text<&Self::labelEmpty>("INVENTORY/NO_SOURCE"); }

void GameDialogInventoryItemInfo::OnOpen(const Passby& passby)
{
    if (const auto wanted = passby.Record<ItemToFind>())
        Show(wanted->item);
    else
        LogError("Passby of dialog \"InventoryInfo\" should name an item");
}

void ShowItemInfo(const std::string& item, const std::string& context)
{
    GameUI::OpenDialog("InventoryInfo", std::make_shared<ItemToFind>(item), context);
}

} // namespace kelmor
