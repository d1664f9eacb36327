#pragma once

#include "battle/team/EditTeam.h"
#include "collection/awakening/AwakeningPanel.h"
#include "collection/heroscreen/HeroChoice.h"

namespace kelmor
{

// The player's heroes that haven't fought the boss yet, and the team chosen from them.
class TenHeroes : public HeroChoice<TenHeroes>
{
    PLAIN_COMPONENT(TenHeroes)
public:
    void Lead(std::shared_ptr<BattleEditTeamBasicSnapshot> team);
    BattleEditTeamBasicSnapshot* Team() const { return m_team.get(); }

    UnitLook Look() override;
    bool IsSelected(std::string_view id) const override;
    int Count() const override { return m_team ? m_team->GetSeletedCount() : 0; }
    int Most() const override { return m_team ? m_team->teamSlotLimit() : 0; }
    int Free(); // heroes that could still join the team

private:
    std::vector<UIHeroSelectInfo> List() override;
    Hero Load(const std::string& id) const override;
    void Toggle(const std::string& id) override { m_team->HeroSelected(id); }
    std::shared_ptr<BattleEditTeamBasicSnapshot> m_team;
};

// Chooses the team against the ten heroes' boss, each hero with soldiers.
class GameScreenTenHeroSelect : public HeroChoiceScreen
{
    COMPONENT(GameScreenTenHeroSelect)
    Ref<UIToggle> tabAwakening;
    Ref<UIHeroAwakening> heroAwakening;

    void SetPassbyObject(const Passby& team) override;

protected:
    void Attach(IUnitsProvider& units) override;
    void Fill(IUnitsProvider& units) override;

private:
    static TenHeroes& Heroes() { return TenHeroes::Instance(); }
    void ShowOtherLook() { Heroes().Renew(); }
    void FindShard(const std::string& item);
    void Leave();
    void CheckPlace();
    void Apply() override { Go(); }
    Process Go();
};

} // namespace kelmor
