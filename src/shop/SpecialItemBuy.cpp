#include "shop/SpecialItemBuy.h"

#include "net/Send.h"
#include "proto/shop.pb.h"
#include "ui/ButtonHabits.h"
#include "ui/Waiting.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

void GameDialogSpecialItemBuy::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::itemName, &Self::sellCount, &Self::sellMax, &Self::itemInfo, &Self::singlePrice,
               &Self::sumPrice>();
    type.Button<&Self::btnConfirm>(&Self::Confirm, "SpecialItemBuyConfirm");
    type.Text<&Self::btnConfirm>("STORE/BUY");
    type.Button<&Self::btnClose>(&Self::Close);
    type.Button<&Self::btnMax>(&Self::Max);
    type.Text<&Self::btnMax>("INVENTORY/MAX");
    type.Button<&Self::btnAdd>(&Self::Add);
    type.Button<&Self::btnReduce>(&Self::Reduce);
    type.Part<&Self::btnAdd>(RepeatsWhileHeld);
    type.Part<&Self::btnReduce>(RepeatsWhileHeld);
}

void GameDialogSpecialItemBuy::Fill(const UISpecialItemBuyInfo& info)
{
    title->SetText(info.title);
    itemName->SetText(info.item.name);
    itemInfo->Show(info.item);
    singlePrice->Show(info.singlePrice.Icon(), info.singlePrice.amount);
    sellMax->SetText(Text("STORE/AT_MOST", {std::to_string(info.maxBuyCount)}));
    Set(1);
}

void GameDialogSpecialItemBuy::Set(int count)
{
    const UISpecialItemBuyInfo& info = Info();
    m_count = std::clamp(count, 1, std::max(info.maxBuyCount, 1));
    sellCount->SetText(std::to_string(m_count));
    Price sum = info.singlePrice;
    sum.amount *= m_count;
    sumPrice->Show(sum);
    btnAdd->PaintDisabled(m_count >= info.maxBuyCount);
    btnReduce->PaintDisabled(m_count <= 1);
    btnConfirm->SetClickable(sum.IsHeld());
}

void GameDialogSpecialItemBuy::Confirm()
{
    Covered(Send<MSG_SPECIAL_ITEM_BUY_REQ>({.itemId = Info().item.id, .count = m_count}));
    Reply(true);
}

} // namespace kelmor
