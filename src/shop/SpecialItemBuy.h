#pragma once

#include "player/Price.h"
#include "ui/Dialog.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// Asks how many pieces of a missing item to buy, without a visit to the shop.
//     Show(UISpecialItemBuyInfo{.item = shard, .singlePrice = {GameGemCurrency, 5}, .maxBuyCount = 7, .title = "STORE/BUY"});
struct UISpecialItemBuyInfo
{
    Thing item;
    Price singlePrice;
    int maxBuyCount = 1;
    Text title;
};
class GameDialogSpecialItemBuy : public Dialog<UISpecialItemBuyInfo>
{
    COMPONENT(GameDialogSpecialItemBuy)
    Ref<UILabel> title, itemName, sellCount, sellMax;
    Ref<UIThingCell> itemInfo;
    Ref<UIAmount> singlePrice, sumPrice;
    Ref<UIButton> btnConfirm, btnClose, btnMax, btnAdd, btnReduce;

private:
    void Fill(const UISpecialItemBuyInfo& info) override;
    void Set(int count);
    void Add() { Set(m_count + 1); }
    void Reduce() { Set(m_count - 1); }
    void Max() { Set(Info().maxBuyCount); }
    void Confirm();
    int m_count = 1;
};

} // namespace kelmor
