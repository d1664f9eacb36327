#include "ui/RewardTiers.h"

#include "core/Game.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"

namespace kelmor
{

void UIRewardTierItem::Describe(Type<Self>& type) { type.Parts<&Self::who, &Self::least, &Self::things>(); }

void UIRewardTierItem::Created() { things->SetRoom({600, 204}); }

bool UIRewardTierItem::Show(const RewardTier& tier)
{
    who->SetText(tier.who);
    least->GetObject().SetActive(!tier.least.IsEmpty());
    least->SetText(tier.least);
    things.Show(tier.things);
    m_isOwn = tier.isOwn;
    Changed();
    return true;
}

void UIRewardTierItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    if (m_isOwn) canvas.Outline(Shape::Box(area.Grown(-2), theme::kRadius), theme::kGold, 4);
}

void GameDialogRewardTiers::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::content, &Self::labelTime, &Self::tiers>();
    type.Button<&Self::buttonMore>(&Self::ShowMore);
    type.Button<&Self::buttonClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogRewardTiers::Created()
{
    tiers->SetRoom({880, 480});
    tiers->perLine = 1;
}

void GameDialogRewardTiers::Fill(const RewardTiers& info)
{
    labelTitle->SetText(info.title);
    content->SetText(info.text);
    labelTime->Show(info.until, "RANKING/PAID_IN");
    tiers.Show(info.tiers);
    buttonMore->GetObject().SetActive(!info.more.IsEmpty());
    buttonMore->SetText(info.more);
    buttonMore->PaintDisabled(info.isMoreGrey);
}

void GameDialogRewardTiers::ShowMore()
{
    const auto more = Info().onMore; // a copy, because closing the dialog drops the record
    Leave();
    if (more) more();
}

const Feature rewardTiers = [](Game& game) {
    game.dialogs.Add<GameDialogRewardTiers>("RewardTiers", {.priority = 90}).sample = [] {
        const std::vector<Thing> some{ThingOf(proto::GameGemCurrency, 500), ThingOf(proto::GameGoldCurrency, 20'000)};
        Show(RewardTiers{.title = "WEEKLY_REWARDS",
                         .text = "POWER_RANK_REWARD_DESC",
                         .until = Deadline::After(7200),
                         .tiers = {{Text::Ready("1"), some},
                                   {Text::Ready("2 - 10"), some, true, Text("REPORT/RATING", {"1,200"})},
                                   {Text::Ready("11 - 100"), some}}});
    };
};

} // namespace kelmor
