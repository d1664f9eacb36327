#pragma once

#include "battle/team/HeroItems.h"
#include "collection/awakening/AwakeningChoice.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIRows.h"

// Who an army is, while the player looks at it before a fight.
namespace kelmor
{

class Army;

struct ArmyAbilityRow
{
    std::string icon, name, text; // the last two are texts
    int level = 0, cells = 0;     // of energy; 0: it costs none
    bool isHelp = false;          // somebody beside him gives it
};

class UIDeploySkillInfoItem : public UIWidget
{
    PLAIN_COMPONENT(UIDeploySkillInfoItem)
    UIDeploySkillInfoItem() { SetSize({436, 116}); }
    bool Show(const ArmyAbilityRow& ability);

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    ArmyAbilityRow m_ability;
};

class UIDeployHeroInfoPanel : public Component
{
    COMPONENT(UIDeployHeroInfoPanel)
    Ref<UISurface> back; // as high as what it tells
    Ref<UIPresetHeroItem> heroItem;
    Ref<UILabel> heroName, profession, labelPower, description;
    Rows<UIDeploySkillInfoItem> abilityList;
    // Who has awakened more than once can bring another of his awakenings.
    Ref<UIButton> btnOption;
    Ref<UIHeroAwakeningAbilitySelect> awakeningAbility;
    void Show(const Army* army); // null: hides

protected:
    void Created() override;

private:
    static std::vector<ArmyAbilityRow> AbilitiesOf(const Army& army);
    void Choose();
    void Select(const std::string& type);
    int m_army = 0;
};

} // namespace kelmor
