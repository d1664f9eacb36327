#pragma once

#include "battle/team/CombatSetup.h"
#include "core/GameModes.h"
#include "core/ICampaignMap.h"
#include "modes/campaign/CampaignNodes.h"

namespace kelmor
{

class BattleEditTeamBasicSnapshot;

// The road: which nodes there are, how far the player has come, which one is next, and what waits there.
class CampaignMgr : public Singleton<CampaignMgr>, public IClientState, public ICampaignMap, public IBattleBaseSetupInfoProvider
{
    PLAIN_COMPONENT(CampaignMgr)

    static const CampaignNodes& Nodes();
    // The first that is open and not finished yet; the last one once all are. Null without any.
    const ResCampaignInfo* NextNode() const;
    // What the player looks at: the next node, until he taps another one.
    const ResCampaignInfo* SelectedNode() const;
    void Select(const ResCampaignInfo& node);
    bool CanFightAgain(const std::string& node) const; // where the player has just been
    bool FightAgain();                                 // at the selected one, with the same team
    std::vector<const ResCampaignInfo*> NodesOf(Chapter chapter) const;

    // ---- the selected node, before its battle
    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override;
    bool Back() override;
    bool EnterEdit() override;
    std::shared_ptr<BattleEditTeamBasicSnapshot> TeamForSelected() const; // null: there is none to fight
    static std::vector<EncounterInfo> EnemiesOf(const ResCampaignInfo& node);
    static bool CheckFoodEnoughToBattleOrBan(const ResCampaignInfo& node); // false: the player has been told what is short

    void OnEnterState() override {}
    void OnExitState() override { m_selected.clear(); }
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
    std::string m_selected; // its unique name; empty: the next one
};

} // namespace kelmor
