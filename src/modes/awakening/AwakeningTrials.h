#pragma once

#include "battle/team/CombatSetup.h"
#include "core/Passby.h"
#include "proto/collection.pb.h"

// The trial before a hero awakens: its set-up screen and the selection of a team. Its rules and requests are in
// collection/awakening/AwakeningMgr.h.
namespace kelmor
{

class BattleEditTeamBasicSnapshot;
class NodeParameters;
struct ResAwakening;
struct ResAwakeningTrial;

// A trial as the server last described it.
class AwakeningTrialInfoProvider : public PassbyRecord, public IBattleBaseSetupInfoProvider
{
public:
    explicit AwakeningTrialInfoProvider(const proto::AwakeningTrial& trial);
    static std::shared_ptr<AwakeningTrialInfoProvider> Enter(const NodeParameters& parameters); // null if no trial is open

    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override;
    bool Back() override;
    bool EnterEdit() override;

private:
    const proto::AwakeningTrial m_trial;
    const ResAwakening* m_row;
    const ResAwakeningTrial* m_place;
};

} // namespace kelmor
