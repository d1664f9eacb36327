#pragma once

#include "ui/Dialog.h"
#include "ui/UIThingCell.h"
#include "ui/UITimeLeft.h"

namespace kelmor
{

// Rewards by rank, for example at the end of a season.
//     Show(RewardTiers{.title = "SIEGE/WEEKLY_REWARDS", .until = m_end, .tiers = {{"1", ThingsOf(row.rewards)}, ...}});
struct RewardTier
{
    Text who; // a rank, a league, a span of points
    std::vector<Thing> things;
    bool isOwn = false; // the player's current tier
    Text least{};       // a second condition, for example the least rating; empty: none
    std::string Key() const { return who.Key(); }
};
struct RewardTiers
{
    Text title, text;
    Deadline until{}; // when the rewards are given
    std::vector<RewardTier> tiers;
    Text more{}; // text of a button for more information; empty: no button
    std::function<void()> onMore{};
    bool isMoreGrey = false;           // it can be tapped, but only tells what is missing
    std::function<bool()> isCurrent{}; // the dialog closes once this is false; empty: it stays open
};

class UIRewardTierItem : public UIWidget
{
    COMPONENT(UIRewardTierItem)
    Ref<UILabel> who, least;
    Rows<UIThingCell> things;
    bool Show(const RewardTier& tier);

protected:
    void Created() override;

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    bool m_isOwn = false;
};

class GameDialogRewardTiers : public Dialog<RewardTiers>
{
    COMPONENT(GameDialogRewardTiers)
    Ref<UILabel> labelTitle, content;
    Ref<UITimeLeft> labelTime;
    Rows<UIRewardTierItem> tiers;
    Ref<UIButton> buttonMore, buttonClose;

protected:
    void Created() override;
    void Fill(const RewardTiers& info) override;

private:
    void Leave() { Reply(true); }
    void ShowMore();
};

} // namespace kelmor
