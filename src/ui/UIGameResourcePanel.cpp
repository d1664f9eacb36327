#include "ui/UIGameResourcePanel.h"

#include "config/Friendly.h"
#include "engine/Text.h"
#include "engine/Tween.h"
#include "player/PlayerBuffs.h"
#include "player/PlayerMgr.h"
#include "player/Price.h"
#include "ui/GameUI.h"
#include "ui/UIUtility.h"
#include "ui/hud/Indicators.h"

namespace kelmor
{
namespace
{
constexpr float kGap = 4;
constexpr float kCountSeconds = 1;

// The sum of all bonuses on the growth of food.
float FoodBonus(const Player& player)
{
    float bonus = 0;
    for (const proto::PlayerBuffItem& buff : player.Buffs().bonus)
        if (const ResPlayerBuff* info = PlayerBuffMgr::GetInfo(buff.id.Get()); info && info->type == "FOOD")
            bonus += static_cast<float>(info->amount) / 10000;
    return std::max(bonus, 0.0f);
}
} // namespace

void UIResourceIndicator::Describe(Type<Self>& type)
{
    type.Fields<&Self::thing, &Self::id>();
    type.On(OnClick_, &Self::GetMore);
}

void UIResourceIndicator::Created()
{
    UIAmount::Created();
    On(GameUI::OnResourceUpdate, &Self::ValueChanged);
}

void UIResourceIndicator::Enabled()
{
    UIAmount::Enabled();
    SetPlus(LeadsToMore());
    ShowsTip(&Self::Explain, LeadsToMore() ? 0.3 : 0)(*this, *this); // a tap has something else to do, or explains it, too
    SetValue(true);
}

void UIResourceIndicator::SetValue(bool atOnce)
{
    const int value = Price{.thing = thing, .item = id}.Held();
    const bool isCounting = std::exchange(m_goal, value) == value && value != m_value;
    if (isCounting && !atOnce) return;
    Tweens::Stop(GetObject(), "count");
    if (atOnce || !IsActive() || value == m_value) return Write(value);
    auto& effect = ChangeEffect::Of(*this, 1.1f);
    effect.increasingColor = Color::Hex(0xB4FFA0);
    effect.decreasingColor = Color::Hex(0xFFA894);
    effect.Play(value > m_value);
    Tweens::Value(GetObject(), static_cast<float>(m_value), static_cast<float>(value),
                  {.seconds = kCountSeconds, .ease = Ease::Linear, .name = "count"})
        .OnStep(*this, &Self::Counted);
}

void UIResourceIndicator::Write(int value)
{
    m_value = value;
    const int most = Price{.thing = thing}.Limit();
    constexpr int kShort = 10'000, kMillion = 1'000'000; // from there on it is written in thousands, or in millions
    const int step = value < kShort ? 1 : value < kMillion ? 100 : 10'000; // rounded down to what is shown
    std::string text = most > 0 && value < kShort ? std::to_string(value) : UIUtility::NumFormat(value - value % step);
    if (most > 0) text += "/" + UIUtility::StatsFormat(most);
    Show(ThingOf(thing, 0, id).icon, text);
}

bool UIResourceIndicator::LeadsToMore() const { return CanGetMore({.thing = thing, .item = id}); }

void UIResourceIndicator::GetMore()
{
    const Object* parent = GetObject().Parent();
    const auto* panel = parent ? parent->Get<UIGameResourcePanel>() : nullptr;
    if (!LeadsToMore() || (panel && panel->forbidToClickButton)) return;
    SendUp(OnMoreClicked_);
    OnMoreWanted()({.thing = thing, .item = id},
                   thing == proto::GameGemCurrency ? "screen_common_btn_addgem" : "screen_common_btn_addres");
}

Tip UIResourceIndicator::Explain() { return ThingOf(thing, 0, id); }

void UIGameResourcePanel::SetResources(const std::vector<Resource>& resources)
{
    GetObject().ClearChildren();
    float width = 0, height = 0;
    std::vector<UIResourceIndicator*> made;
    for (const auto& [thing, id] : resources) {
        Object& object = Object::MakeInactive(id.empty() ? EnumName(thing) : id, &GetObject());
        auto& indicator = object.Add<UIResourceIndicator>();
        indicator.thing = thing;
        indicator.id = id;
        width += indicator.Width() + (made.empty() ? 0 : kGap);
        height = indicator.Height();
        made.push_back(&indicator);
    }
    SetSize({width, height});
    float left = -width / 2;
    for (UIResourceIndicator* indicator : made) {
        indicator->GetObject().SetLocalPosition({left + indicator->Width() / 2, 0, 0});
        indicator->GetObject().SetActive(true);
        left += indicator->Width() + kGap;
    }
}

void UILikes::Created()
{
    UIAmount::Created();
    ShowsTip (&Self::Explain)(*this, *this);
    On(GameUI::OnResourceUpdate, &Self::Count);
}

void UILikes::Enabled()
{
    UIAmount::Enabled();
    Count();
}

void UILikes::Count()
{
    const int likes = Me().beLikedTwice;
    SetAlpha(likes > 1 ? 1 : 0);
    Show("icon_like", UIUtility::StatsFormat(likes));
}

Tip UILikes::Explain()
{
    if (Me().beLikedTwice <= 1) return {};
    return UIResTipsInfo{Text("PLAYER/BELIKED_TWICE", {std::to_string(Me().beLikedTwice)})};
}

Text GetResRateTips(const Thing& thing)
{
    if (!thing.resourceType) return {};
    const std::string name = ToUpper(EnumName(thing.resourceType));
    const int limit = PlayerMgr::GetResourceLimit(thing.resourceType);
    if (Me().GetResource(thing.resourceType) >= limit) return Text("TIPS/FULL_" + name, {std::to_string(limit)});
    const Player::Production production = Me().GetProduction(thing.resourceType);
    if (production.interval <= 0) return {};
    double seconds = production.secondsLeft;
    if (thing.resourceType == proto::ResFoodCurrency) seconds = std::trunc(seconds / (1 + FoodBonus(Me())));
    return Text("TIPS/RATE_" + name, {KUtility::GetFriendlyTimeString(seconds), std::to_string(production.amount)});
}

} // namespace kelmor
