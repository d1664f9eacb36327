#include "modes/campaign/map/CampaignChapter.h"

#include "engine/Log.h"
#include "modes/campaign/map/CampaignNode.h"

#include <algorithm>

namespace kelmor
{

void CampaignChapter::Init(int chapter, const std::vector<CampaignNode*>& nodes)
{
    m_nodes.assign(nodes.begin(), nodes.end());
    std::ranges::stable_sort(m_nodes, {}, [](const auto& node) { return node->bobSequence; });
    for (const auto& node : m_nodes) {
        node->Init(chapter);
        On(node->onBobEnd, &Self::OnSingelNodeBobEnd);
    }
    for (std::size_t i = 1; i < m_nodes.size(); ++i) m_nodes[i]->On(m_nodes[i - 1]->onRefreshFinish, &CampaignNode::Refresh);
}

void CampaignChapter::ShowChapter(bool show, float delay, bool fast)
{
    if (m_nodes.empty()) return LogError("Chapter has no nodes, ShowChapter:{}", show);
    m_visual = show;
    m_bobCount = 0;
    const CampaignNode::BobData data{.delay = delay, .bShowStatueImmediately = delay == 0};
    for (const auto& node : m_nodes)
        if (show && node->preloadHandler) node->preloadHandler();
    for (const auto& node : m_nodes) show ? node->Bob(data, fast) : static_cast<void>(node->Sink(0));
    Activate();
}

void CampaignChapter::Activate()
{
    for (const auto& node : m_nodes) {
        node->Active(node->CanDoCampaign());
        node->SetNodeEnable(node->CanChallenge());
    }
}

// A late node doesn't delay the others.
void CampaignChapter::OnSingelNodeBobEnd()
{
    if (!m_visual || ++m_bobCount + 1 < m_nodes.size()) return;
    for (const auto& node : m_nodes) node->RegionBobFinish(0);
}

void CampaignChapter::TriggerRefresh()
{
    Activate();
    if (!m_nodes.empty()) m_nodes.front()->Refresh();
}

void CampaignChapter::TriggerRefreshEx()
{
    TriggerRefresh();
    for (const auto& node : m_nodes) node->RiseBoss();
}

} // namespace kelmor
