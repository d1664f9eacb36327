#pragma once

#include "collection/items/ItemsSnapshot.h"
#include "collection/items/UIHeroRelicFromPanel.h"
#include "engine/ui/UIRows.h"
#include "ui/Dialog.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// Asks how many to sell.
struct UIInventoryItemSellInfo
{
    UIInventoryItemDetail itemDetail;
};
class UIInventorySellConfirmPopPanel : public Dialog<UIInventoryItemSellInfo>
{
    COMPONENT(UIInventorySellConfirmPopPanel)
    Ref<UILabel> itemName, itemStock, sellCount;
    Ref<UIThingCell> itemInfo;
    Ref<UIAmount> singlePrice, sumPrice;
    Ref<UIButton> btnConfirm, btnClose, btnMax, btnAdd, btnReduce;

protected:
    void Fill(const UIInventoryItemSellInfo& info) override;

private:
    void Set(int count);
    void Add() { Set(m_sellCount + 1); }
    void Reduce() { Set(m_sellCount - 1); }
    void Max() { Set(Info().itemDetail.forSale); }
    void Confirm();
    int m_sellCount = 1;
};

// The tool-tip of an item.
class UIPopLootItemPanel : public Component
{
    COMPONENT(UIPopLootItemPanel)
    Ref<UIThingCell> item;
    Ref<UILabel> labelTitle, labelOwned, labelInfo, labelDropRate;
    Ref<UIAmount> price; // selling price
    void Show(const UIInventoryItemDetail& detail);
};

class UIInventoryInfoUsedBy : public UIThingCell
{
    PLAIN_COMPONENT(UIInventoryInfoUsedBy)
    UIInventoryInfoUsedBy() { SetSize({112, 112}); }
};

// Shows where an item can be found and which heroes need it. Can be opened over any screen.
class GameDialogInventoryItemInfo : public UIHeroRelicFromPanel, public IGameDialog
{
    COMPONENT(GameDialogInventoryItemInfo)
    Ref<UILabel> labelUsedBy;
    Rows<UIInventoryInfoUsedBy> usedByGrid;
    void OnOpen(const Passby& passby) override;
    void Show(const std::string& item) override;
    void ShowAgain() override;
    void CloseDialog() override { Close(); }

protected:
    void Created() override;

private:
    void FitPlaces(float height);
};
// If the dialog is already open, it changes to this item.
void ShowItemInfo(const std::string& item, const std::string& context = "");

} // namespace kelmor
