#pragma once

#include "engine/Object.h"

namespace kelmor
{

class CampaignNode;

// A chapter's nodes: they rise and sink together, and refresh one after the other.
class CampaignChapter : public Component
{
    PLAIN_COMPONENT(CampaignChapter)

    void Init(int chapter, const std::vector<CampaignNode*>& nodes);
    void ShowChapter(bool show, float delay, bool fast);
    void TriggerRefresh();
    void TriggerRefreshEx(); // bosses rise again, too
    bool IsShown() const { return m_visual; }
    const std::vector<Ref<CampaignNode>>& Nodes() const { return m_nodes; }

private:
    void OnSingelNodeBobEnd();
    void Activate();
    std::vector<Ref<CampaignNode>> m_nodes; // in the order in which they rise
    bool m_visual = false;
    std::size_t m_bobCount = 0; // the number of nodes that have finished rising
};

} // namespace kelmor
