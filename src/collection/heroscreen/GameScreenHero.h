#pragma once

#include "collection/awakening/AwakeningPanel.h"
#include "collection/heroscreen/AbilityPanel.h"
#include "collection/heroscreen/HeroPanels.h"
#include "collection/runes/UIHeroRunesPanel.h"
#include "collection/troops/TroopPanels.h"
#include "collection/units/UnitScreen.h"
#include "ui/Tabs.h"
#include "ui/UIGameResourcePanel.h"

namespace kelmor
{

inline Message<int> HeroSkinSlotSelected_{"HeroSkinSlotSelected"};

// A skin of the hero.
class UIHeroSkinItem : public UIThingCell
{
    COMPONENT(UIHeroSkinItem)
    UIHeroSkinItem() { SetSize({118, 126}); }
    bool Show(const UIHeroSkinInfo& skin);
    void SetChosen(bool isChosen) { GetObject().SetLocalScale(Vec3(isChosen ? 1.0f : 0.84f)); }

protected:
    void Created() override;

private:
    void Click() { SendUp(HeroSkinSlotSelected_, m_slot); }
    int m_slot = 0;
};

// Shows one of the player's heroes with abilities and all upgrades. Upgrades are applied at once; if the server refuses one,
// the player's data is loaded again.
class GameScreenHero : public UnitScreen
{
    COMPONENT(GameScreenHero)
    Ref<UISprite> iconRace, iconUnitType;
    Ref<UIToggle> tabMain, tabSkill, tabStats, tabRunes, tabStory, tabAwakening, tabTroops;
    Ref<UIButton> lockTroops, lockRunes, lockAwakening, lockEquipments, btnLockEgg, btnEgg;
    Ref<UIHeroStatLess> statLess;
    Ref<UIHeroStatMore> statMore;
    Ref<UIHeroAbilityPanel> panelAbility;
    Ref<UIHeroStory> panelStory;
    Ref<UIHeroRunesPanel> panelRunes;
    Ref<UIHeroAwakening> heroAwakening;
    Ref<UITroopStatLess> troopOverride;
    Ref<UIAbilityWindow> abilityWindow;
    Ref<UIHeroRelicFromPanel> heroRelicFromPanel;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIButton> buttonEvolve, buttonAddStone, buttonPromote, buttonInventory, btnList, btnCommunity;
    // The list of looks, which replaces the list of heroes.
    Ref<UIButton> buttonHeroSkin, buttonSkinConfirm;
    Rows<UIHeroSkinItem> heroSkinGrid;
    Ref<UILabel> labelUnitType, labelChangeSkin;

protected:
    void Created() override;
    void Attach(IUnitsProvider& heroes) override;
    void Fill(IUnitsProvider& heroes) override;
    void ShowWho(const UnitLook& who) override;
    void ShowAnother() override;
    void Disabled() override;
    void Summon() override; // or opens a preview if the stones don't suffice
    Process Greet(Hero hero, UIHeroSummonedInfo info);

private:
    IHeroInfoProvider& Snapshot() const { return static_cast<IHeroInfoProvider&>(*GetProvider()); }
    void ShowTab(const std::string& tab);
    void FillTab();
    Tip ExplainRace();
    void TellLock(const Text& why) { Toast(why, MessageType::Warning); }
    void TellTroopsLocked() { TellLock("TUTORIAL/TROOP_MASK_MESSAGE"); }
    void TellRunesLocked() { TellLock("TUTORIAL/RUNES_MASK_MESSAGE"); }
    void TellAwakeningLocked();
    void TellEquipmentLocked();
    void TellEggLocked();
    void OpenEggs();

    void Equip(const UIHeroEquipSlotInfo& slot);
    void Evolve() { Snapshot().EvolveHero(); }
    void Promote() { Snapshot().PromoteHero(); }
    void FindStones();
    void OpenBag();
    void OpenList() { Snapshot().SwitchListView(); }
    void OpenCommunity(); // a page on the hero, in the browser
    void FindItem(const std::string& item);
    void TakeOffice(const bool& isSolo) { Snapshot().UnlockCommander(isSolo); }
    void ShowAbility(const std::string& id) { panelAbility->ShowPopPanel(id); }
    void UpgradeAbility(const std::string& id);
    void PreviewAbility(const std::string& id);

    void ShowOtherLook(); // switches between the awakened and the usual look
    void SwitchSkins();
    void ShowSkins(bool areShown);
    void TrySkin(const int& slot);
    void TryTroop(const std::string& model);
    void WearSkin();

    void LevelUp(const Hero& hero, const UIHeroLevelUpInfo& info);
    void CelebrateStar(const Hero& hero, const UIHeroEvolvedInfo& info);
    void CelebrateRank(const Hero& hero, const UIHeroPromotedInfo& info);
    void CelebrateOffice(const Hero& hero, const UIHeroPromotedInfo& info);
    void ShowRunesChange(const UIHeroPromotedInfo& info) { panelEvolveup->Show(info, "RUNE/WHAT_CHANGES"); }

    int m_triedSkin = 0;
    proto::GameThing m_paysHere = proto::GameAbilityCurrency; // the currency used in the open tab
};

} // namespace kelmor
