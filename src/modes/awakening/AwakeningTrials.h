#pragma once

#include "battle/team/CombatSetup.h"
#include "core/Passby.h"
#include "proto/collection.pb.h"

// The trial of a hero who awakens, from its set-up screen to the team that goes. Its rules and requests stand in
// collection/awakening/AwakeningMgr.h.
namespace kelmor
{

class BattleEditTeamBasicSnapshot;
class NodeParameters;
struct ResAwakening;
struct ResAwakeningTrial;

// One trial as it was last told.
class AwakeningTrialInfoProvider : public PassbyRecord, public IBattleBaseSetupInfoProvider
{
public:
    explicit AwakeningTrialInfoProvider(const proto::AwakeningTrial& trial);
    static std::shared_ptr<AwakeningTrialInfoProvider> Enter(const NodeParameters& parameters); // null: there is none now

    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override;
    bool Back() override;
    bool EnterEdit() override;

private:
    const proto::AwakeningTrial m_trial;
    const ResAwakening* m_row;
    const ResAwakeningTrial* m_place;
};

} // namespace kelmor
