#include "ui/GainsDialog.h"

#include "assets/Effects.h"
#include "engine/Tween.h"
#include "engine/ui/UITrigger.h"
#include "platform/Sound.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{

// ---- one of them

void UIGainCell::Describe(Type<Self>& type) { type.Parts<&Self::item, &Self::total>(); }

bool UIGainCell::Show(const Gain& gain)
{
    item->Show(gain.thing);
    item->GetObject().SetActive(gain.isThere);
    if (!gain.isThere) total->GetObject().SetActive(false);
    const std::string key = gain.isThere ? gain.thing.Key() : "";
    if (std::exchange(m_counted, key) == key || !gain.isThere) return true;
    m_count.Stop();
    m_count = Count(gain.thing);
    return true;
}

Process UIGainCell::Count(Thing thing)
{
    constexpr float kDelay = 0.5f, kSeconds = 1;
    total->GetObject().SetActive(false);
    item->GetObject().SetLocalScale(Vec3(0.6f));
    Tweens::Scale(item->GetObject(), Vec3(1), {.seconds = 0.25, .ease = Ease::OutBack});
    co_await Seconds(kDelay); // some are shown before the server has given them
    const int now = Owned(thing);
    if (now <= thing.count || item->Amount().empty()) co_return; // the picture has said it
    const auto limit = Things::Of(thing.thing).limit;
    const int most = limit ? limit(thing) : 0;
    total->GetObject().SetActive(true);
    total->SetPlayInfo(now - thing.count, now, kSeconds);
    co_await Seconds(kSeconds);
    const int all = Owned(thing); // only now is it called a total
    const Text words =
        most > 0 ? Text("GAMETHING/OF_AT_MOST", {"{0}", UIUtility::NumFormat(most)}) : Text("GAMETHING/IN_ALL", {"{0}"});
    total->SetPlayInfo(all, all, 0, 0, words.Shown());
}

// ---- all

void DialogGameThingGainsNew::Describe(Type<Self>& type)
{
    type.Parts<&Self::titleValue, &Self::descTitle, &Self::descValue>();
    type.Part<&Self::displayViewer>([](Self& self, ChestOpenViewer& chest) {
        chest.SetTouchable(true);
        self.On(chest.GetObject().GetOrAdd<UITrigger>().onClick, &Self::Okay);
    });
    type.Part<&Self::rewards>([](Self&, UIRows<UIGainCell>& rewards) { rewards.centered = true; });
    type.Parts<&Self::labelRelicInfo>();
    type.Button<&Self::btnOkay>(&Self::Okay);
    type.Text<&Self::btnOkay>("CONFIRM");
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
    std::vector<Gain> all;
    for (const Thing& thing : gains.things) all.push_back({thing});
    rewards.Show(std::move(all), {.most = REWARD_ITEM_MAX});
    const bool isInChest = std::ranges::any_of(
        gains.things, [](const Thing& thing) { return thing.context == "Special" || thing.context == "chest"; });
    ShowRewards(!isInChest);
    if (isInChest) m_chest = OpenChest();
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
    descValue->SetAlpha(areShown ? 1 : 0); // it speaks of the rewards, not of the chest; its room is kept
    if (!areShown) return;
    PlayEffect("fx_ui_get_items", GetObject());
    PlayUISound("get_items");
    HandOut();
}

// Shows many things faster, so that the whole animation stays short.
Process DialogGameThingGainsNew::HandOut()
{
    constexpr double kPause = 0.5, kAll = 2.5;
    const int count = static_cast<int>(rewards->Count()), opening = ++m_openings;
    for (int i = 0; i < count; ++i) {
        co_await Seconds(i == 0 ? 0.1 : std::min(kPause, kAll / count));
        if (opening != m_openings) co_return; // others are shown by now
        rewards->Replace(i, {rewards->Records()[static_cast<std::size_t>(i)].thing, true});
    }
}

// A hasty second tap must not close the dialog before the player has seen the rewards.
Process DialogGameThingGainsNew::SkipChest()
{
    ShowRewards(true);
    co_await RealSeconds(0.5);
}

void DialogGameThingGainsNew::Okay()
{
    if (displayViewer->IsActive()) {
        m_chest.Stop();
        m_chest = SkipChest();
    } else if (!m_chest.IsRunning())
        Reply(true);
}

} // namespace kelmor
