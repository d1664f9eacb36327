#include "modes/campaign/CampaignMgr.h"

#include "battle/Plan.h"
#include "config/Session.h"
#include "config/SheetTable.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "net/CombatMessage.h"
#include "player/CampaignRecords.h"

namespace kelmor
{
using namespace proto;

namespace
{
template <CampaignDifficulty difficulty>
SheetTable<ResCampaignInfo> s_rows{"CampaignInfo", &DescribeNode<difficulty>};
Session<std::optional<CampaignNodes>> s_nodes;
} // namespace

const CampaignNodes& CampaignMgr::Nodes()
{
    if (!*s_nodes)
        s_nodes->emplace(s_rows<CampaignDifficultyNormal>.Rows(), s_rows<CampaignDifficultyElite>.Rows(),
                         s_rows<CampaignDifficultyHell>.Rows());
    return **s_nodes;
}

bool CampaignMgr::CanDoCampaign(const std::string& node) const
{
    return Nodes().IsOpen(node, [](const std::string& before) { return CampaignRecords::IsCampaignFinished(before); });
}

const ResCampaignInfo* CampaignMgr::NextNode() const
{
    const ResCampaignInfo* last = nullptr;
    for (const ResCampaignInfo& node : Nodes().All()) {
        if (node.difficulty != CampaignDifficultyNormal || !CanDoCampaign(node.uniqueName)) continue;
        last = &node;
        if (!CampaignRecords::IsCampaignFinished(node.uniqueName)) break;
    }
    return last;
}

void CampaignMgr::Fight()
{
    if (const ResCampaignInfo* node = NextNode())
        StartBattle({.mode = BATTLE_MODE_CAMPAIGN,
                     .team = BattleTeam_Campaign,
                     .send = [name = node->name, difficulty = node->difficulty](std::string_view commander) {
                         CombatMessage::SendCampaignCombatInitReq(name, difficulty, commander);
                     }});
}

int CampaignMgr::ChapterFlag() const
{
    const ResCampaignInfo* node = NextNode();
    return node ? node->chapter : 1;
}

ICampaignMap::Chapter CampaignMgr::LastNode() const
{
    const ResCampaignInfo* node = NextNode();
    return node ? Chapter{node->chapter, node->difficulty} : Chapter{};
}

ICampaignMap::Chapter CampaignMgr::SetupCampaign(const ResCampaignInfo& node)
{
    return m_chapter = {node.chapter, node.difficulty};
}

void CampaignMgr::Request(const std::string&)
{
    LevelMgr::Instance().LoadWorld("Campaign", {.onLoaded = {*this, &CampaignMgr::OnLevelLoaded}});
}

Process CampaignMgr::OnLevelLoaded(bool)
{
    ClientContext::Instance().WorldBegins(GAMEMODE_CAMPAIGN);
    co_await Until([] { return LevelMgr::Instance().IsFinished(); });
    ClientContext::Instance().WorldLoaded(GAMEMODE_CAMPAIGN);
}

} // namespace kelmor
