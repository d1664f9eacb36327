#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "modes/campaign/CampaignMgr.h"
#include "ui/ProviderView.h"
#include "ui/StarRating.h"

namespace kelmor
{

// A node of the road, as it stands on the map.
class CampaignNodeButton : public UIButton
{
    COMPONENT(CampaignNodeButton)
    Ref<StarRating> stars;
    void Show(const ResCampaignInfo& node, bool isOpen, bool isSelected);

private:
    void Tapped() override;
    const ResCampaignInfo* m_node = nullptr;
};

// The way between them, in dots.
class CampaignRoad : public UIWidget
{
    PLAIN_COMPONENT(CampaignRoad)
    static Vec2 PlaceOf(float share); // of the way, from the widget's middle
    void SetDone(float share);

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    float m_done = 0;
};

// The map of the road: a chapter's nodes, and what waits at one of them.
class GameScreenCampaign : public ProviderScreen<CampaignMgr>
{
    COMPONENT(GameScreenCampaign)
    Ref<CampaignRoad> road;
    Ref<UILabel> labelChapter, labelTitle, labelStory, labelCost;
    Ref<UIButton> buttonFight, buttonSetup, buttonBack, buttonChapterBefore, buttonChapterAfter;

protected:
    void Fill(CampaignMgr& campaign) override;

private:
    void Fight();
    void LookCloser();
    void NodeTapped(const ResCampaignInfo* node);
    void ChapterBefore() { Turn(-1); }
    void ChapterAfter() { Turn(1); }
    void Turn(int by);
    void ShowNode(CampaignMgr& campaign, const ResCampaignInfo& node);
    void ShowFoes(const ResCampaignInfo& node);
    std::vector<Ref<CampaignNodeButton>> m_nodes;
    std::vector<Ref<UISprite>> m_foes;
    int m_chapter = 0; // 0: that of the selected node
};

} // namespace kelmor
