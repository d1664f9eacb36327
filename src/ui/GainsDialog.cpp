#include "ui/GainsDialog.h"

#include "assets/Effects.h"
#include "platform/Sound.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{

void DialogGameThingGainsNew::Describe(Type<Self>& type)
{
    type.Parts<&Self::titleValue, &Self::descTitle, &Self::descValue, &Self::displayViewer>();
    type.Part<&Self::rewards>([](Self&, UIRows<UIThingCell>& rewards) { rewards.centered = true; });
    type.Parts<&Self::labelRelicInfo>();
    type.Button<&Self::btnOkay>(&Self::Okay);
    type.On(OnTapOutside_, &Self::Okay);
}

void DialogGameThingGainsNew::Fill(const UIGameThingGainsSnapshot& gains)
{
    titleValue->SetText(gains.title.IsEmpty() ? "GAMETHING/GAINS_TITLE" : gains.title);
    UIUtility::SetLocalOrHide(*descTitle, gains.descTitle);
    descTitle->SetColor(theme::kGold);
    UIUtility::SetLocalOrHide(*descValue, gains.desc);
    descValue->SetColor(gains.descTitle.IsEmpty() ? theme::kGold : theme::kText);
    UIUtility::SetLocalOrHide(*labelRelicInfo, gains.descReplaceHero2Relic);
    btnOkay->SetText(UIUtility::GetLocal("CONFIRM"));
    rewards.Show(gains.things, {.most = REWARD_ITEM_MAX});
    const bool isInChest = std::ranges::find(gains.things, "Special", &Thing::context) != gains.things.end();
    ShowRewards(!isInChest);
    if (isInChest) OpenChest();
}

Process DialogGameThingGainsNew::OpenChest()
{
    co_await displayViewer->PlayChest();
    ShowRewards(true);
}

void DialogGameThingGainsNew::ShowRewards(bool areShown)
{
    displayViewer->GetObject().SetActive(!areShown);
    rewards->GetObject().SetActive(areShown);
    btnOkay->GetObject().SetActive(areShown);
    if (!areShown) return;
    PlayEffect("fx_ui_get_items", GetObject());
    PlayUISound("get_items");
}

void DialogGameThingGainsNew::Okay()
{
    if (!displayViewer->IsActive()) Reply(true);
}

} // namespace kelmor
