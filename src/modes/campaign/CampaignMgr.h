#pragma once

#include "core/GameModes.h"
#include "core/ICampaignMap.h"
#include "modes/campaign/CampaignNodes.h"

namespace kelmor
{

// The road: which nodes there are, how far the player has come, which one is next.
class CampaignMgr : public Singleton<CampaignMgr>, public IClientState, public ICampaignMap
{
    PLAIN_COMPONENT(CampaignMgr)

    static const CampaignNodes& Nodes();
    // The first that is open and not finished yet; the last one once all are. Null without any.
    const ResCampaignInfo* NextNode() const;
    void Fight(); // there

    void OnEnterState() override {}
    void OnExitState() override {}
    void Request(const std::string& customTag) override;

    bool IsRegionView() const override { return true; }
    int RegionNo() const override { return m_chapter.number; }
    int ChapterFlag() const override;
    proto::CampaignDifficulty SelectedDifficulty() const override { return m_chapter.difficulty; }
    Chapter LastNode() const override;
    bool CanDoCampaign(const std::string& node) const override;
    void SetupChapter(int chapter, proto::CampaignDifficulty difficulty) override { m_chapter = {chapter, difficulty}; }
    Chapter SetupCampaign(const ResCampaignInfo& node) override;
    void EnterRegion(int, bool) override {}

private:
    Process OnLevelLoaded(bool failed);
    Chapter m_chapter{1};
};

} // namespace kelmor
