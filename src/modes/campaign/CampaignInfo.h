#pragma once

#include "battle/team/CombatSetup.h"
#include "engine/Event.h"
#include "proto/shared.pb.h"

// What the set-up screen and the dialog for sweeps know of a node.
namespace kelmor
{

struct UICampaignInfo : UICampaignBaseInfo
{
    std::string where; // ready to be shown: "Chapter II, Hell"
    int starLevel = 0;
    proto::CampaignDifficulty difficulty = proto::CampaignDifficultyNormal;
    int challengeTicketCost = 0; // of one battle or sweep
    bool isRaidWork = false;     // it can be swept
    int playCount = 0;           // today
};

class IBattlePveInfoProvider : public IBattleBaseSetupInfoProvider
{
public:
    virtual std::optional<UICampaignInfo> GetNodeInfo() const = 0;
    virtual bool CanRaid() const = 0;
    Event<> OnRainComplete; // a sweep's rewards have been shown
};

} // namespace kelmor
