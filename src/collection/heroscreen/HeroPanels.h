#pragma once

#include "collection/heroscreen/HeroSnapshot.h"
#include "collection/units/UIExpItemListView.h"
#include "collection/units/UnitWidgets.h"

// What the hero screen shows beside the hero: one panel for each tab.
namespace kelmor
{

inline Message<int> OnHeroEquipButtonClicked_{"OnHeroEquipButtonClicked"}; // its slot
inline Message<int> OnButtonAbilityUpgradeClicked_{"OnButtonAbilityUpgradeClicked"};

// A place for a piece of equipment: pale until it is there, and glowing when it lies in the bag.
class UIHeroEquipButton : public UIThingCell
{
    COMPONENT(UIHeroEquipButton)
    UIHeroEquipButton() { SetSize({112, 112}); }
    bool Show(const UIHeroEquipSlotInfo& slot);

private:
    void Click() { SendUp(OnHeroEquipButtonClicked_, m_slot); }
    int m_slot = 0;
};

// How far he has come, and what takes him further.
class UIHeroStatLess : public Component
{
    COMPONENT(UIHeroStatLess)
    Ref<UILabel> labelLevel, labelXP, labelEvolve, labelRank, description;
    Ref<UIProgress> progressBarXP, progressBarEvolve;
    Rows<UIHeroEquipButton> equipments;
    Ref<UIExpItemListView> expItemListView;

    void Show(const UIHeroInfo& hero);

protected:
    void Created() override { equipments->SetRoom({560, 134}); }
};

// All his stats, and what runes and high ranks add to them.
class UIHeroStatMore : public Component
{
    COMPONENT(UIHeroStatMore)
    Rows<UIHeroStatEvolvedItem> grid;
    void Show(const Hero& hero);

protected:
    void Created() override { grid->SetRoom({940, 620}); }
};

class UIHeroAbilityPanelItem : public Component
{
    COMPONENT(UIHeroAbilityPanelItem)
    Ref<UISprite> icon;
    Ref<UILabel> labelName, labelLevel, labelStats, labelUnlockInfo;
    Ref<UIAmount> labelCost;
    Ref<UIButton> buttonUpgrade;
    bool Show(const UIHeroAbilityInfo& ability);

private:
    void Upgrade();
    UIHeroAbilityInfo m_info;
};

class UIHeroAbilityPanel : public Component
{
    COMPONENT(UIHeroAbilityPanel)
    Rows<UIHeroAbilityPanelItem> items;
    void Show(std::vector<UIHeroAbilityInfo> abilities) { items.Show(std::move(abilities), {.keepPlace = true}); }

protected:
    void Created() override { items->SetRoom({940, 620}); }
};

} // namespace kelmor
