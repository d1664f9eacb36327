#pragma once

#include "collection/heroscreen/AbilityPanel.h"
#include "collection/heroscreen/HeroPanels.h"
#include "collection/units/UIHeroViewDragSelectPanel.h"
#include "collection/units/UnitList.h"
#include "ui/Tabs.h"
#include "ui/UITimeLeft.h"

// A screen to choose more heroes than fit on a team's five cards. It shows one hero with all abilities, and the others in a
// list below. The game mode defines the available heroes, their number and what happens afterwards.
//     class TenHeroes : public HeroChoice<TenHeroes> { … };          heroes.SwitchToHero("HC004"); heroes.SummonHero();
//     class GameScreenTenHeroSelect : public HeroChoiceScreen { … };
namespace kelmor
{

class IHeroChoice
{
public:
    virtual ~IHeroChoice() = default;
    virtual bool IsSelected(std::string_view id) const = 0;
    virtual int Count() const = 0; // number of heroes chosen
    virtual int Most() const = 0;
    bool IsComplete() const { return Count() >= Most(); }
    virtual void AutoSelect() = 0; // fills the remaining places in the order of the list
    virtual std::vector<UIHeroAbilityInfo> Abilities() = 0;
    virtual const Hero& Current() = 0;
};

std::vector<UIHeroAbilityInfo> AbilitiesOf(const Hero& hero); // abilities can't be upgraded here
UnitLook LookOf(const Hero& hero, const std::string& awakeningType);

template <class Provider>
class HeroChoice : public UnitList<Provider, Hero>, public IHeroChoice
{
    using Units = UnitList<Provider, Hero>;

public:
    const Hero& Current() override { return Units::Current(); }
    bool SummonHero() override // adds or removes the hero; false if there are enough already
    {
        const std::string id = this->Focused();
        if (id.empty() || (!IsSelected(id) && IsComplete())) return false;
        Toggle(id);
        this->Renew();
        return true;
    }
    void AutoSelect() override
    {
        for (const UIHeroSelectInfo& row : this->GetAllHeroInfo())
            if (!row.isTaken && !IsComplete()) Toggle(row.id);
        this->Renew();
    }
    std::vector<UIHeroAbilityInfo> Abilities() override { return AbilitiesOf(Current()); }

private:
    virtual void Toggle(const std::string& id) = 0;
};

class HeroChoiceScreen : public UnitScreen
{
    COMPONENT(HeroChoiceScreen)
    Ref<UIToggle> tabSkill, tabStats;
    Ref<UIHeroAbilityPanel> panelAbility;
    Ref<UIHeroStatMore> statMore;
    Ref<UIAbilityWindow> abilityWindow;
    Ref<UIHeroViewDragSelectPanel> dragSelectPanel;
    Ref<UILabel> heroSelectedInfo;
    Ref<UITimeLeft> labelTime;
    Ref<UISprite> iconRole;
    Ref<UIButton> btnAutoSelect, btnApply;

protected:
    void Created() override;
    void Attach(IUnitsProvider& units) override;
    void Fill(IUnitsProvider& units) override;
    void ShowAnother() override;

private:
    void Neighbour(const bool& isLeft) { GetProvider()->Step(isLeft ? -1 : 1); }
    void ShowTab(const std::string&) { Changed(); }
    void ShowAbility(const std::string& id) { panelAbility->ShowPopPanel(id); }
    void PreviewAbility(const std::string& id);
    void AutoSelect();
    virtual void Apply() {} // continues with the chosen heroes
};

} // namespace kelmor
