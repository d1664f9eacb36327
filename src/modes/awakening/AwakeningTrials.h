#pragma once

#include "battle/team/GameScreenCombatSetup.h"
#include "core/Passby.h"
#include "proto/collection.pb.h"
#include "ui/UITimeLeft.h"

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
    const proto::AwakeningTrial& awakeningTrial() const { return m_trial; }
    std::string HeroName() const; // a text

private:
    const proto::AwakeningTrial m_trial;
    const ResAwakening* m_row;
    const ResAwakeningTrial* m_place;
};

// What waits there, how much of it is left, and until when.
class GameScreenBattleAwakeningSetup : public GameScreenCombatSetupBase
{
    COMPONENT(GameScreenBattleAwakeningSetup)
    Ref<UITimeLeft> labelResetTime;
    Ref<UIButton> btnPrompt;
    Ref<UIProgress> battleProgress;

protected:
    void Attach(IBattleBaseSetupInfoProvider& place) override;
    void Fill(IBattleBaseSetupInfoProvider& place) override;

private:
    void Explain();
    void TimeIsUp();
};

} // namespace kelmor
