#pragma once

#include "assets/ModelSlot.h"
#include "config/Timers.h"
#include "engine/Tweener.h"
#include "modes/campaign/MapFeatures.h"
#include "modes/campaign/map/CampaignNode.h"

#include <optional>

// Places on the campaign's map that belong to other modes. Which there are, and what they do, those say themselves: see
// MapFeatures.h.
namespace kelmor
{

// A node that only exists while its mode is active in this chapter.
class CampaignStandaloneNode : public CampaignNode
{
    COMPONENT(CampaignStandaloneNode)
public:
    std::string kind; // "WorldBoss"
    Ref<Object> sparkleFx;
    Ref<Tweener> chest; // opens with a tap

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
    Ref<Collider> m_ownCollider; // rising and sinking don't switch it
    std::optional<GameTimer> m_closeTimer;
};

// Leads into a mode for good, once the sheet's row is open.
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
    bool forceDisplay = false; // also while the place isn't finished
    bool IsBossParner = false; // shows the boss's partner instead

protected:
    void OnAwake() override;

private:
    void OnNodeStart();
    void OnNodeBobEnd();
    void OnNodeRefresh();
    void Down();
    bool m_isNil = false; // there is no boss now
    std::string m_shown;
    Ref<ModelSlot> m_model;
};

} // namespace kelmor
