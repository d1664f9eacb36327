#pragma once

#include "ui/Dialog.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// What can be won together, and by what rules.
struct UIBonusRewardInfo
{
    Text title, rewardText, content;
    std::string url{}; // a page that tells more
    std::vector<Thing> things{};
    bool showRankBtn = false; // leads to who has done most in the wars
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
