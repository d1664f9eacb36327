#pragma once

#include "assets/ModelSlot.h"
#include "config/Timers.h"
#include "engine/Tweener.h"
#include "modes/campaign/MapFeatures.h"
#include "modes/campaign/map/CampaignNode.h"

#include <optional>

// Nodes on the campaign map that belong to other modes. The modes register them, see ui/Entrances.h.
namespace kelmor
{

// A node that only exists while its mode is active in this chapter.
class CampaignStandaloneNode : public CampaignNode
{
    COMPONENT(CampaignStandaloneNode)
public:
    std::string kind; // "WorldBoss"
    Ref<Object> sparkleFx;
    Ref<Object> chest; // opens when tapped

    bool IgnoreDifficulty() const override { return true; }
    bool IsStandalone() const override { return true; }
    const ResCampaignInfo* Info() const override { return nullptr; }
    bool IsFinished() const override { return IsTriggered(); }
    bool CanDoCampaign() const override { return IsTriggered(); }
    bool CanChallenge() const override { return IsTriggered(); }
    bool IsTriggered() const;
    void Active(bool active) override;
    void OnTap() override;

protected:
    void Created() override;
    void Update() override;
    void InitBaseObj() override;
    void OnTapCallback() override;

private:
    void CheckForRefresh();
    void OpenChest(bool opens) const;
    Ref<Collider> m_ownCollider; // not switched when the node rises or sinks
    std::optional<GameTimer> m_closeTimer;
};

// Leads to a mode that stays open once the player has reached the node.
class CampaignGateNode : public CampaignNode
{
    COMPONENT(CampaignGateNode)
public:
    std::string kind; // "Crusader"
    bool IgnoreDifficulty() const override { return true; }
    bool HasMode() const override;
    void Active(bool active) override;

protected:
    void OnTapCallback() override;
};

// A statue beside such a node. Shows the enemy; without a kind, it only rises.
class CampaignEventStatue : public CampaignNodeComponent
{
    COMPONENT(CampaignEventStatue)
    std::string kind;
    Ref<Object> anchor;
    Ref<Tweener> rise;
    bool forceDisplay = false; // also before the node is finished
    bool IsBossParner = false; // shows the boss's partner instead

protected:
    void OnAwake() override;

private:
    void OnNodeStart();
    void Shown(Object* model); // null: it couldn't be loaded
    void OnNodeBobEnd();
    void OnNodeRefresh();
    void Down();
    bool m_isNil = false; // there is no character to show
    std::string m_shown;
    Ref<ModelSlot> m_model;
};

} // namespace kelmor
