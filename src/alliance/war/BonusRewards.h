#pragma once

#include "ui/Dialog.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// Rewards for a joint success, with the rules.
struct UIBonusRewardInfo
{
    Text title, rewardText, content;
    std::string url{}; // a page with further information
    std::vector<Thing> things{};
    bool showRankBtn = false; // shows the button for the ranking of the wars
};
class UIAllianceRaidBonusRewardPopPanel : public Dialog<UIBonusRewardInfo>
{
    COMPONENT(UIAllianceRaidBonusRewardPopPanel)
    Ref<UILabel> title, rewardLabel, labelExplained;
    Rows<UIThingCell> rewards;
    Ref<UIButton> btnRank, btnQA, btnClose;

protected:
    void Created() override;
    void Fill(const UIBonusRewardInfo& info) override;

private:
    void ShowRank();
    void OpenPage();
    void Leave() { Reply(true); }
};

} // namespace kelmor
