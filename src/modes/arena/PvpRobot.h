#pragma once

#include "battle/team/CombatSetup.h"
#include "core/Passby.h"
#include "proto/battle.pb.h"

namespace kelmor
{

// For developers: shows another player's defenders without a real fight.
//     pvprobot 10010000002                       on the console
class GmPvpRobotPreBattle : public Living, public PassbyRecord, public IBattleBaseSetupInfoProvider
{
public:
    ~GmPvpRobotPreBattle() override { EndLife(); }
    static void Begin(const std::string& opponent);
    static void GetRsp(proto::MsgPvpRobotRsp& answer);

    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override;
    bool EnterEdit() override;
    Event<>* Updated() override { return &OnRolDataUpdate; }

private:
    proto::MsgPvpRobotRsp m_rsp; // of the latest one
    Event<> OnRolDataUpdate;
};

} // namespace kelmor
