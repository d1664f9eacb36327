#pragma once

#include "battle/team/EditTeam.h"

#include <algorithm>

namespace kelmor
{

// The team of a defence. It starts with the armies on the field and returns there: no fight begins, and nothing is saved yet.
class FortressEditTeamSnapshot : public BattleEditTeamBasicSnapshot
{
public:
    FortressEditTeamSnapshot();

    int Power() const override;
    std::vector<UIBattlePlayerHeroInfo> GetGuardianHeros() const override { return {}; } // borrowed heroes can't defend
    std::vector<UIAuxiliaryItemBaseInfo> GetAuxiliaryList(proto::UnitType type) const override;
    std::optional<UIAuxiliaryItemDetailInfo> GetAuxiliaryDetail(const std::string& id, proto::UnitType type) const override;
    bool DeployTower(const std::string& type) override; // the chosen one again: none
    std::string DeployTowerId() const override { return m_editTowerType; }
    bool HasTowers() const override;
    void NoticeTowerLock() const override;
    bool HasAbilitySwitches() const override { return true; }
    bool HasSpell() const override { return false; }
    void ResetTeam() override;
    bool TurnForward() override;
    bool TurnBack() override;
    bool LeaveIfGone() override; // when only the time is up, a complete team is taken over
    void AppPaused() override;   // the same, because the time may be up before the player comes back

    static bool canDeployTower();
    static bool HasUnlockedTowers(); // in any defence

private:
    bool IsComplete() const { return GetSeletedCount() >= std::max(m_plan.least, 1); }
    std::string m_editTowerType, m_initTowerId;
};

// The power of the player's own defence, as it stands on the field: heroes, soldiers and tower.
int PowerOfDefence();

// The attackers in a test fight against the player's own defence.
class TestDefenderPvpBattleEditTeamSnapshot : public BattleEditTeamBasicSnapshot
{
public:
    TestDefenderPvpBattleEditTeamSnapshot();
    bool TurnBack() override; // to the field of the defence
};

} // namespace kelmor
