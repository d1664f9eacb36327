#pragma once

#include "collection/items/ItemsSnapshot.h"
#include "engine/ui/UIRows.h"
#include "ui/Dialog.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// How many to sell, beginning with all of them.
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
    void Max() { Set(Info().itemDetail.Quantity()); }
    void Confirm();
    int m_sellCount = 1;
};

// A place where an item is found.
class UIItemPlace : public Component
{
    COMPONENT(UIItemPlace)
    Ref<UISprite> icon;
    Ref<UILabel> label, labelDrop;
    Ref<UIButton> buttonTarget;
    bool Show(const ItemPlace& place);

private:
    void Go();
    std::string m_link;
};

struct UIInventoryItemFromInfo
{
    UIInventoryItemDetail itemDetail; // with its sources
};
class GameDialogInventoryItemInfo : public Dialog<UIInventoryItemFromInfo>
{
    COMPONENT(GameDialogInventoryItemInfo)
    Ref<UIThingCell> header;
    Ref<UILabel> labelName, labelOwned, labelEmpty;
    Rows<UIItemPlace> fromTable;
    Ref<UIButton> buttonClose;

protected:
    void Created() override { fromTable->SetRoom({820, 420}); }
    void Fill(const UIInventoryItemFromInfo& info) override;

private:
    void Go(const std::string& link);
};

} // namespace kelmor
