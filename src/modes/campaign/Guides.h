#pragma once

#include "core/Nodes.h"
#include "modes/campaign/map/CampaignNode.h"

// Small things that sheets say of the campaign's nodes: where an arrow points, and what a locked one tells.
namespace kelmor
{

struct CampaignGuideMgr
{
    static bool IsContains(std::string_view node); // it gets an arrow while it waits for the player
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

// What a tap on a place tells that can't be played yet.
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
