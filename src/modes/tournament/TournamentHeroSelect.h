#pragma once

#include "collection/awakening/AwakeningChoice.h"
#include "collection/heroscreen/AbilityPanel.h"
#include "collection/heroscreen/HeroPanels.h"
#include "collection/units/UnitList.h"
#include "modes/tournament/TournamentMgr.h"
#include "ui/Tabs.h"
#include "ui/UITimeLeft.h"

namespace kelmor
{

// All whom the tournament lends, and those whom the player takes along, in the order in which he has chosen them.
//     heroes.SwitchToHero("HC004"); heroes.SummonHero();              he comes along, or stays
class TournamentHeroes : public UnitList<TournamentHeroes, Hero>
{
    PLAIN_COMPONENT(TournamentHeroes)
public:
    static TournamentHeroes& Enter(); // with those of his application, if there is one

    UnitLook Look() override;
    bool SummonHero() override; // false: there are enough
    std::vector<UIHeroAbilityInfo> Abilities();
    void Awaken(const std::string& type);
    void AutoSelect(); // the rest, as they stand in the list

    bool IsSelected(std::string_view id) const { return std::ranges::count(m_selected, id) > 0; }
    const std::vector<std::string>& Selected() const { return m_selected; }
    bool IsComplete() const { return std::cmp_equal(m_selected.size(), TournamentMgr::GetMaxApplyCount()); }
    std::vector<proto::TournamentApplySelectedHero> Application() const;

private:
    std::vector<UIHeroSelectInfo> List() override;
    Hero Load(const std::string& id) const override;
    proto::MemHero CopyOf(std::string_view id) const;

    std::vector<proto::MemHero> m_copies;
    std::vector<std::string> m_selected;
};

class GameScreenTournamentHeroSelect : public UnitScreen
{
    COMPONENT(GameScreenTournamentHeroSelect)
    Ref<UIToggle> tabSkill, tabStats;
    Ref<UIHeroAbilityPanel> panelAbility;
    Ref<UIHeroStatMore> statMore;
    Ref<UIAbilityWindow> abilityWindow;
    Ref<UIHeroAwakeningAbilitySelect> awakeningSelect;
    Ref<UILabel> heroSelectedInfo;
    Ref<UITimeLeft> labelTime;
    Ref<UIWidget> freeUseRoot;
    Ref<UIButton> btnAutoSelect, btnApply, btnRule, btnAwakening;

protected:
    void Attach(IUnitsProvider& units) override;
    void Fill(IUnitsProvider& units) override;

private:
    TournamentHeroes& Heroes() const { return static_cast<TournamentHeroes&>(*GetProvider()); }
    void ShowTab(const std::string&) { Changed(); }
    void ShowAbility(const std::string& id) { panelAbility->ShowPopPanel(id); }
    void PreviewAbility(const std::string& id);
    void ChooseAwakening() { awakeningSelect->Show(Heroes().Current().info); }
    void Awaken(const std::string& type);
    void AutoSelect() { Heroes().AutoSelect(); }
    void HandleBtnApplyClick();
    void ShowRules();
    void TimeIsUp();
};

// What it is about, and what can be won.
void ShowTournamentRules();

} // namespace kelmor
