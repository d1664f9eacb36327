#pragma once

#include "battle/team/CombatSetup.h"
#include "engine/Event.h"
#include "proto/shared.pb.h"

// A campaign node for its set-up screen and the dialog for sweeps.
namespace kelmor
{

struct UICampaignInfo : UICampaignBaseInfo
{
    std::string where; // translated, such as "2-1, Hell"
    int starLevel = 0;
    proto::CampaignDifficulty difficulty = proto::CampaignDifficultyNormal;
    int challengeTicketCost = 0; // of one battle or sweep
    bool isRaidWork = false;     // whether it can be swept
    int playCount = 0;           // number of battles today
};

class IBattlePveInfoProvider : public IBattleBaseSetupInfoProvider
{
public:
    virtual std::optional<UICampaignInfo> GetNodeInfo() const = 0;
    virtual bool CanRaid() const = 0;
    Event<> OnRainComplete; // raised after a sweep's rewards have been shown
};

} // namespace kelmor
