#pragma once

#include "battle/team/HeroItems.h"
#include "collection/awakening/AwakeningChoice.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIRows.h"

// Information about an army that is selected before a fight.
namespace kelmor
{

class Army;
class TextBlock;

struct ArmyAbilityRow
{
    std::string icon, name, text; // the last two are texts
    int level = 0, cells = 0;     // of energy; 0: it costs none
    bool isHelp = false;          // given by an army beside this one
    bool isOwn = false;           // of the hero itself, not of its people, office and so on
    bool isSecret = false;        // an ability of a boss: only its effect is shown
};

class UIDeploySkillInfoItem : public UIWidget
{
    PLAIN_COMPONENT(UIDeploySkillInfoItem)
    UIDeploySkillInfoItem() { SetSize({kWidth, 116}); }
    bool Show(const ArmyAbilityRow& ability);
    static float HeightOf(const ArmyAbilityRow& ability); // long texts make it higher

private:
    static constexpr float kWidth = 436;
    void Draw(Canvas& canvas, const Rect& area) const override;
    static TextBlock TextOf(const ArmyAbilityRow& ability);
    ArmyAbilityRow m_ability;
};

// One of the player's armies, at the edge of the screen. A tap selects it on the field; beside it the bonuses from its
// neighbours are shown.
struct UIDeployArmyInfo
{
    int army = 0;
    UIBattlePlayerHeroInfo hero;
    std::vector<std::string> effects; // pictures of their abilities
    std::string Key() const { return std::to_string(army); }
};

class UIDeployHeroInfoPanel : public Component
{
    COMPONENT(UIDeployHeroInfoPanel)
    Ref<UISurface> back; // adapts its height to the content
    Ref<UIPresetHeroItem> heroItem;
    Ref<UILabel> heroName, profession, labelPower, description;
    Rows<UIDeploySkillInfoItem> abilityList;
    // A hero with several awakenings can fight with another one.
    Ref<UIButton> btnOption;
    Ref<UIHeroAwakeningAbilitySelect> awakeningAbility;
    void Show(const Army* army);                         // null: hides
    static std::vector<UIDeployArmyInfo> GetArmyHeros(); // the player's

protected:
    void Created() override;

private:
    static std::vector<ArmyAbilityRow> AbilitiesOf(const Army& army);
    void Choose();
    void Select(const std::string& type);
    int m_army = 0;
};

inline Message<int> OnPlayerPanelHeroSelected_{"OnPlayerPanelHeroSelected"}; // the army
class UICombatDeployHeroItem : public UIBattleHeroItem
{
    COMPONENT(UICombatDeployHeroItem)
    UICombatDeployHeroItem() { SetSize({150, 118}); }
    bool Show(const UIDeployArmyInfo& info);
    void SetChosen(bool isChosen);

private:
    void Click() { SendUp(OnPlayerPanelHeroSelected_, m_army); }
    void Draw(Canvas& canvas, const Rect& area) const override;
    int m_army = 0;
    std::vector<std::string> m_effects;
    bool m_isChosen = false;
};

} // namespace kelmor
