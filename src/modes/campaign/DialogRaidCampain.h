#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "modes/campaign/CampaignInfo.h"
#include "ui/Dialog.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// Asks how many times to sweep a node, and shows the cost.
class DialogRaidCampain : public Dialog<UICampaignInfo>
{
    COMPONENT(DialogRaidCampain)
    Ref<UILabel> title, labelCount;
    Ref<UISprite> icon; // of the chapter
    Ref<UIAmount> foodCost, tokensCost, chellangeCost;
    Ref<UIButton> btnAdd, btnReduce, btnMax, btnRaid, btnClose;

protected:
    void Fill(const UICampaignInfo& info) override;

private:
    void Add() { Choose(m_raidCounts + 1); }
    void Reduce() { Choose(m_raidCounts - 1); }
    void Max();
    void Choose(int count);
    void Raid();
    int m_raidCounts = 1;
};

} // namespace kelmor
