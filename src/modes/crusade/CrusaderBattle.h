#pragma once

#include "battle/team/CombatSetup.h"
#include "battle/team/GameScreenEditTeam.h"
#include "core/Passby.h"

// The screens before a round of the crusade: the enemies, and the player's team. Wounds and energy are kept from the last
// round.
namespace kelmor
{

// Also rounds that have been won, or are still to come.
class CrusaderBattleSetupSnapshot : public PassbyRecord, public IBattleBaseSetupInfoProvider
{
public:
    explicit CrusaderBattleSetupSnapshot(int round) : m_selectLevel(round) {}
    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override;
    std::string_view BackName() const override { return "screen_tocdemo_btn_back"; }
    bool EnterEdit() override;

private:
    const int m_selectLevel;
};

class GameScreenTocEditTeam : public GameScreenBasicEditTeam
{
    COMPONENT(GameScreenTocEditTeam)
    Ref<UIWidget> energyBar, energyGird; // ten marks

    static std::shared_ptr<BattleEditTeamBasicSnapshot> Team();
    static int EnergyCount(); // the team's remaining energy marks

protected:
    void Fill(IBattleEditTeamBasicInfoProvider& team) override;
};

} // namespace kelmor
