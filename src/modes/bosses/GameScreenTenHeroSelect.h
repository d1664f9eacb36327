#pragma once

#include "battle/team/EditTeam.h"
#include "collection/awakening/AwakeningPanel.h"
#include "collection/heroscreen/AbilityPanel.h"
#include "collection/heroscreen/HeroPanels.h"
#include "collection/units/UIHeroViewDragSelectPanel.h"
#include "collection/units/UnitList.h"
#include "ui/Tabs.h"
#include "ui/UITimeLeft.h"

namespace kelmor
{

// The player's heroes who haven't met the boss yet; those of the team go.
//     heroes.SwitchToHero("HC004"); heroes.SummonHero();              he comes along, or stays
class TenHeroes : public UnitList<TenHeroes, Hero>
{
    PLAIN_COMPONENT(TenHeroes)
public:
    void Lead(std::shared_ptr<BattleEditTeamBasicSnapshot> team);
    BattleEditTeamBasicSnapshot* Team() const { return m_team.get(); }

    UnitLook Look() override;
    bool SummonHero() override; // false: there are enough
    std::vector<UIHeroAbilityInfo> Abilities();
    void AutoSelect(); // the strongest of the others

    bool IsSelected(std::string_view id) const;
    bool IsComplete() const { return !m_team || m_team->GetSeletedCount() >= m_team->teamSlotLimit(); }
    int Free(); // who could come along as well

private:
    std::vector<UIHeroSelectInfo> List() override;
    Hero Load(const std::string& id) const override;
    std::shared_ptr<BattleEditTeamBasicSnapshot> m_team;
};

// Who goes against the ten heroes' boss: one at a time in person, with his soldiers and all that he can.
class GameScreenTenHeroSelect : public UnitScreen
{
    COMPONENT(GameScreenTenHeroSelect)
    Ref<UIToggle> tabSkill, tabStats, tabAwakening;
    Ref<UIHeroAbilityPanel> panelAbility;
    Ref<UIHeroStatMore> statMore;
    Ref<UIHeroAwakening> heroAwakening;
    Ref<UIAbilityWindow> abilityWindow;
    Ref<UIHeroViewDragSelectPanel> dragSelectPanel;
    Ref<UILabel> heroSelectedInfo;
    Ref<UITimeLeft> labelTime;
    Ref<UIButton> btnAutoSelect, btnApply;

    void SetPassbyObject(const Passby& team) override;

protected:
    void Created() override;
    void Attach(IUnitsProvider& units) override;
    void Fill(IUnitsProvider& units) override;
    void ShowAnother() override;

private:
    static TenHeroes& Heroes() { return TenHeroes::Instance(); }
    void Neighbour(const bool& isLeft) { Heroes().Step(isLeft ? -1 : 1); }
    void ShowTab(const std::string&) { Changed(); }
    void ShowAbility(const std::string& id) { panelAbility->ShowPopPanel(id); }
    void PreviewAbility(const std::string& id);
    void ShowOtherLook() { Heroes().Renew(); }
    void FindShard(const std::string& item);
    void AutoSelect() { Heroes().AutoSelect(); }
    void Leave();
    Process Apply();
};

} // namespace kelmor
