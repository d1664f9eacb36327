#pragma once

#include "core/Nodes.h"
#include "modes/campaign/map/CampaignNode.h"

// Hints from sheets for the campaign's nodes: arrows, and texts for locked nodes.
namespace kelmor
{

struct CampaignGuideMgr
{
    static bool IsContains(std::string_view node); // the node has an arrow as long as it isn't won
};

// The arrow over a node.
class CampaignGuideMap : public CampaignNodeComponent
{
    PLAIN_COMPONENT(CampaignGuideMap)
protected:
    void OnAwake() override;
    void Disabled() override { Clear(); }
    void Update() override;

private:
    void ContextChanged(const ContextNodeType& into);
    void Set();
    void Clear();
    bool CanSetup() const;
    Ref<Object> m_arrow;
    bool m_isWanted = false; // from the next frame in which it can be shown
};

// The text that a tap on a locked node shows.
struct ResCampaignLootEvent
{
    std::string node, desc; // with its difficulty; a key
    bool enable = false;
};
struct CampaignLootEvent
{
    static const ResCampaignLootEvent* GetCampaignEvent(std::string_view node);
};

} // namespace kelmor
