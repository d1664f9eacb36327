#pragma once

#include "ui/Dialog.h"
#include "ui/UIThingCell.h"
#include "ui/UITimeLeft.h"

namespace kelmor
{

// What the first, the next ten and everybody else receive when something ends.
//     Show(RewardTiers{.title = "SIEGE/WEEKLY_REWARDS", .until = m_end, .tiers = {{"1", ThingsOf(row.rewards)}, ...}});
struct RewardTier
{
    Text who; // a rank, a league, a span of points
    std::vector<Thing> things;
    bool isOwn = false; // the player is there now
    std::string Key() const { return who.Key(); }
};
struct RewardTiers
{
    Text title, text;
    Deadline until{}; // then they are paid
    std::vector<RewardTier> tiers;
    Text more{}; // on a button: there is more to tell
    std::function<void()> onMore{};
};

class UIRewardTierItem : public UIWidget
{
    COMPONENT(UIRewardTierItem)
    Ref<UILabel> who;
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
