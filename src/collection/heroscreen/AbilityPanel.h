#pragma once

#include "assets/Effects.h"
#include "collection/heroscreen/AbilityWindow.h"
#include "collection/units/UnitTips.h"
#include "ui/SmallWidgets.h"

// The tab with a hero's abilities: a list, and beside it the description of the selected one.
namespace kelmor
{

inline Message<std::string> OnAbilityPress_{"OnAbilityPress"}; // its id, as in the next ones
inline Message<std::string> OnButtonAbilityUpgradeClicked_{"OnButtonAbilityUpgradeClicked"};
inline Message<std::string> OnButtonAbilityPreviewClicked_{"OnButtonAbilityPreviewClicked"};

class UIHeroAbilityPanelItem : public UIChoiceCard
{
    COMPONENT(UIHeroAbilityPanelItem)
    UIHeroAbilityPanelItem();
    Ref<UISprite> icon;
    Ref<UILabel> labelName, labelLevel, labelStats, labelUnlockInfo;
    Ref<UIAmount> labelCost;
    Ref<UIButton> buttonUpgrade;
    bool Show(const UIHeroAbilityInfo& ability);
    void Celebrate(); // after an upgrade

private:
    void Press() { SendUp(OnAbilityPress_, m_info.id); }
    void Upgrade();
    UIHeroAbilityInfo m_info;
    EffectHandle m_burst;
};

// Describes the ability's current and next level. After an upgrade, the text of the next level moves to the place of the
// current.
class UIHeroAbilityInfoPopup : public Component
{
    COMPONENT(UIHeroAbilityInfoPopup)
    Ref<UISprite> icon;
    Ref<UILabel> labelSkillName, labelLevel, labelDescription, labelStats, labelNext, labelNextStats, labelScale;
    Ref<UIAbilityCostBar> energyGrid;
    Ref<UIButton> buttonPreview;
    void Show(const UIHeroAbilityInfo& info);

protected:
    void Created() override;
    void Disabled() override { Reset(); }

private:
    Process Rise();
    void WriteStats();
    void Reset();
    void Preview() { SendUp(OnButtonAbilityPreviewClicked_, m_info.id); }

    UIHeroAbilityInfo m_info;
    Vec3 m_curPos{0}, m_nextPos{0};
    bool m_isRising = false;
    Process m_rising;
};

class UIHeroAbilityPanel : public Component
{
    COMPONENT(UIHeroAbilityPanel)
    Rows<UIHeroAbilityPanelItem> items;
    Ref<UIHeroAbilityInfoPopup> infoPopup;

    void Show(std::vector<UIHeroAbilityInfo> abilities); // keeps the selection if possible, otherwise selects the first
    void ShowPopPanel(const std::string& id);
    void PlayLevelUpFX(const std::string& id);
    const UIHeroAbilityInfo* Find(std::string_view id) const;

protected:
    void Created() override { items->SetRoom({430, 640}); }
};

} // namespace kelmor
