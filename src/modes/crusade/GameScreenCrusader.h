#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIRows.h"
#include "modes/crusade/CrusaderMgr.h"
#include "ui/Dialog.h"
#include "ui/Prompts.h"
#include "ui/ProviderView.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// The screen in front of the crusade's map.
class GameScreenCrusader : public ProviderScreen<CrusaderMgr>
{
    COMPONENT(GameScreenCrusader)
    Ref<UILabel> labelCampaignName;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIButton> btnBack, btnReset, btnRule, btnRedeem, btnFight;

protected:
    void Attach(CrusaderMgr& crusade) override;
    void Fill(CrusaderMgr& crusade) override;

private:
    void Reset(); // another run
    void Explain() { ShowRule({.title = "RULE/TOC_TITLE", .content = "RULE/TOC_CONTENT"}); }
    void Redeem();
    void Fight();
    bool m_isOffered = false; // no run is under way: the tiers have opened by themselves
};

// ---- where a run begins

struct UITocTierSelectInfo
{
    std::vector<UITocTierItemInfo> tierList;
};

class UITocTierItem : public UIButton
{
    PLAIN_COMPONENT(UITocTierItem)
    bool Show(const UITocTierItemInfo& tier);
    void SetChosen(bool isChosen);

protected:
    void Created() override;

private:
    void Choose();
    int m_tier = 0;
    bool m_isOpen = false;
};
inline Message<int> OnTierChosen_{"OnTierChosen"};

class GameDialogTocTierSelect : public Dialog<UITocTierSelectInfo>
{
    COMPONENT(GameDialogTocTierSelect)
    Ref<UILabel> labelTitle, firstLootCaption;
    Rows<UITocTierItem> tierRoot;
    Rows<UIThingCell> firstLootRoot;
    Ref<UISprite> lootHeroesRoot; // instead, if the reward is a hero
    Ref<UIAmount> labelCost;
    Ref<UIButton> btnStart, btnRaid, btnClose;

protected:
    void Created() override;
    void Enabled() override;
    void Fill(const UITocTierSelectInfo& info) override;

private:
    void Choose(const int& tier);
    void PricesChanged(); // with the run, and with what the player has
    const UITocTierItemInfo* Chosen() const;
    Process Start();
    Process Raid();
    void Leave() { Reply(true); }
    std::vector<UITocTierItemInfo> m_tiers;
    int m_tier = 0;
};

} // namespace kelmor
