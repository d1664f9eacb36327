#pragma once

#include "collection/awakening/HeroCouncil.h"
#include "ui/ProviderView.h"

namespace kelmor
{

inline Message<std::string> OnButtonSelectClicked_{"OnButtonSelectClicked"}; // the hero of the card
inline Message<std::string> OnButtonSummonClicked_{"OnButtonSummonClicked"};

// Small icons of a hero's equipment, worn and missing.
class UIHeroCouncilEquipment : public UIWidget
{
    PLAIN_COMPONENT(UIHeroCouncilEquipment)
    void Show(std::vector<UIHeroEquipSlotInfo> slots);

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    std::vector<UIHeroEquipSlotInfo> m_slots;
};

// A hero of the list. There is one layout for the player's own heroes and one for all others; parts that a layout lacks aren't
// shown.
class UIHeroCouncilListItem : public UIWidget
{
    COMPONENT(UIHeroCouncilListItem)
    UIHeroCouncilListItem();
    static const TypeInfo& CellFor(const UIHeroCouncilInfo& hero);

    Ref<UIHeroSelectItem> heroIcon;
    Ref<UILabel> labelName, labelPreamble, levelvalue, powerValue, valueEvolve;
    Ref<UISprite> iconRarity, iconRace;
    Ref<UIProgress> meterHeroLevel, meterSoulStone;
    Ref<UIHeroCouncilEquipment> equipments;
    Ref<UIButton> buttonSummon;
    Ref<UISprite> iconAwakeningShard; // the hero can't be awakened yet, but the player has shards
    // Shown instead of the equipment: the progress of the awakening.
    Ref<UISprite> iconAwakening;
    Ref<UILabel> awakeningDesc, valueShard;
    Ref<UIProgress> progressBar;
    bool Show(const UIHeroCouncilInfo& hero);

private:
    void SetAwakening(const UIHeroCouncilInfo& hero);
    void Select();
    void Summon() { SendUp(OnButtonSummonClicked_, m_info.id); }
    void Draw(Canvas& canvas, const Rect& area) const override;
    UIHeroCouncilInfo m_info;
};
class UIHeroCouncilLockedItem : public UIHeroCouncilListItem
{
    PLAIN_COMPONENT(UIHeroCouncilLockedItem)
};

// The list in another order, or only some of it.
class UIHeroCouncilChoice : public UIButton
{
    PLAIN_COMPONENT(UIHeroCouncilChoice)
    UIHeroCouncilChoice() { SetSize({250, 72}); }
    void SetChosen(bool isChosen) { SetRole(isChosen ? ButtonRole::Chosen : ButtonRole::Usual); }
};
class UIHeroCouncilSorterButton : public UIHeroCouncilChoice
{
    COMPONENT(UIHeroCouncilSorterButton)
    bool Show(const UIHeroCouncilSorter& sorter);

private:
    void Press();
    std::string m_sortMethod;
};
struct UIHeroCouncilFilter
{
    proto::UnitType type{}; // UNIT_NONE: all
    Text name;
    std::string Key() const { return std::to_string(type); }
};
class UIHeroCouncilFilterButton : public UIHeroCouncilChoice
{
    COMPONENT(UIHeroCouncilFilterButton)
    bool Show(const UIHeroCouncilFilter& filter);

private:
    void Press();
    proto::UnitType m_type{};
};

// The order and filter of the list. Opens over the list; a tap outside closes it.
class UIPanelHeroCouncilSortPanel : public Component
{
    COMPONENT(UIPanelHeroCouncilSortPanel)
    Rows<UIHeroCouncilSorterButton> sorters;
    Rows<UIHeroCouncilFilterButton> filters;
    Ref<UIButton> screenOverlay;
    Event<> onChanged;

    void Toggle();
    void Hide() { GetObject().SetActive(false); }
    const UIHeroCouncilSorter& Sorter() const { return *m_sorter; }
    bool Shows(const UIHeroCouncilInfo& hero) const { return !m_filterMask || hero.unitType == m_filterMask; }
    Text Choice() const; // the order, and the filter if there is one

protected:
    void Created() override;

private:
    void OnSorterChanged(const std::string& sortMethod);
    void OnFilterChanged(const proto::UnitType& type);
    const UIHeroCouncilSorter* m_sorter = &HeroSorters().front();
    proto::UnitType m_filterMask{};
};

// All heroes, the player's own and those that can be obtained. A tap opens a hero, or summons one for whom there are enough
// stones.
class GameScreenHeroCouncil : public ProviderScreen<IHeroInfoProvider>
{
    COMPONENT(GameScreenHeroCouncil)
    Rows<UIHeroCouncilListItem> gridItems;
    Ref<UIPanelHeroCouncilSortPanel> sortPanel;
    Ref<UIButton> buttonReturn, buttonInventory, buttonToggleSort;

protected:
    void Created() override;
    void Attach(IHeroInfoProvider& heroes) override;
    void Fill(IHeroInfoProvider& heroes) override;

private:
    static constexpr double kRenewsAfter = 1; // seconds, because a summoned hero is shown first
    void Fit();
    void Renew();
    void Reorder();
    void Order() { sortPanel->Toggle(); }
    void Close();
    void Select(const std::string& hero);
    void Summon(const std::string& hero);
    void Greet(const Hero& hero, const UIHeroSummonedInfo& info);
    void OpenBag();
    std::vector<std::string> m_listedHeroes, m_sortedAllHeroes; // those that the player can open; without and with hidden ones
    bool m_isReordered = false;
};

} // namespace kelmor
