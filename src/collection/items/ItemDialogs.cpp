#include "collection/items/ItemDialogs.h"

#include "platform/Sound.h"
#include "ui/ButtonHabits.h"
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
    type.Part<&Self::btnAdd>(RepeatsWhileHeld);
    type.Part<&Self::btnReduce>(RepeatsWhileHeld);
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
    Set(item.forSale);
}

void UIInventorySellConfirmPopPanel::Set(int count)
{
    const UIInventoryItemDetail& item = Info().itemDetail;
    m_sellCount = std::clamp(count, 0, item.forSale);
    sellCount->SetText(std::to_string(m_sellCount));
    sumPrice->Show(item.price.Icon(), UIUtility::NumFormat(m_sellCount * item.price.amount));
    btnAdd->PaintDisabled(m_sellCount >= item.forSale);
    btnReduce->PaintDisabled(m_sellCount < 1);
    btnConfirm->PaintDisabled(m_sellCount < 1);
}

void UIInventorySellConfirmPopPanel::Confirm()
{
    if (ItemsSnapshot::SellInventoryItem(Info().itemDetail.Id(), m_sellCount)) PlayUISound("get_items");
    Reply(true);
}

// ---- tool-tip

void UIPopLootItemPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::item, &Self::labelTitle, &Self::labelOwned, &Self::labelInfo, &Self::price, &Self::labelDropRate>();
    type.Caption<&Self::labelOwned>("GAMETHING/OWNED");
}

void UIPopLootItemPanel::Show(const UIInventoryItemDetail& detail)
{
    Thing shown = detail.thing;
    shown.name = {};
    shown.count = 0;
    item->SetSize({136, 136});
    item->Show(shown);
    labelTitle->SetText(detail.thing.name);
    labelOwned->SetText(detail.Quantity() > 0 ? UIUtility::NumFormat(detail.Quantity()) : "");
    labelInfo->SetText(detail.longDescription);
    price->GetObject().SetActive(detail.price.amount > 0);
    price->Show(detail.price.Icon(), detail.price.amount);
    const int rate = detail.thing.dropRate;
    labelDropRate->SetText(rate > 0 ? Text(GetCampaignDropRateLocTag(rate)) : Text());
}

Tip ExplainItem(const Thing& thing)
{
    const ItemDef* item = ItemMgr::GetInfo(thing.id);
    if (!item) return {};
    if (const auto tip = ItemKinds::Of(item->tag).tip) return tip(thing, *item);
    UIInventoryItemDetail detail = *ItemsSnapshot::GetInventoryItemDetail(thing.id);
    detail.thing.dropRate = thing.dropRate;
    return detail;
}

// ---- where it is found

namespace
{
struct ItemToFind final : PassbyRecord
{
    explicit ItemToFind(std::string item) : item(std::move(item)) {}
    std::string item;
};
constexpr float kHigh = 500, kAboveHeroes = 300; // the list of places
} // namespace

void GameDialogInventoryItemInfo::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelUsedBy, &Self::usedByGrid>();
    type.Text<&Self::labelEmpty>("INVENTORY/NO_SOURCE");
    type.Text<&Self::labelUsedBy>("INVENTORY/USED_BY");
}

void GameDialogInventoryItemInfo::Created()
{
    UIHeroRelicFromPanel::Created();
    fromTable->SetRoom({840, kAboveHeroes});
    usedByGrid->movement = UIScrollView::Movement::Horizontal;
    usedByGrid->SetRoom({840, 116});
}

// Changes the height of the list of places. Its upper edge stays.
void GameDialogInventoryItemInfo::FitPlaces(float height)
{
    const float grows = height - fromTable->Frame().BaseClip().Height();
    fromTable->SetRoom({840, height});
    fromTable->GetObject().SetLocalPosition(fromTable->GetObject().LocalPosition() - Vec3(0, grows / 2, 0));
}

void GameDialogInventoryItemInfo::OnOpen(const Passby& passby)
{
    const auto wanted = passby.Record<ItemToFind>();
    if (!wanted) return LogError("Passby of dialog \"InventoryInfo\" should name an item");
    Show(wanted->item);
}

void GameDialogInventoryItemInfo::Show(const std::string& item)
{
    std::vector<Thing> heroes = ItemsSnapshot::GetitemUseBy(item);
    FitPlaces(heroes.empty() ? kHigh : kAboveHeroes);
    UIHeroRelicFromPanel::Show(item);
    for (Component* part : std::initializer_list<Component*>{labelUsedBy.Get(), usedByGrid.Get()})
        part->GetObject().SetActive(!heroes.empty());
    usedByGrid.Show(std::move(heroes));
}

void GameDialogInventoryItemInfo::ShowAgain() { ShowItemInfo(Item()); }

void ShowItemInfo(const std::string& item, const std::string& context)
{
    const Object* top = GameUI::Objects() ? GameUI::Objects()->TopDialog() : nullptr;
    if (auto* open = top ? top->Get<GameDialogInventoryItemInfo>() : nullptr) return open->Show(item);
    GameUI::OpenDialog("InventoryInfo", std::make_shared<ItemToFind>(item), context);
}

} // namespace kelmor
