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

// One of his looks.
class UIHeroSkinItem : public UIThingCell
{
    COMPONENT(UIHeroSkinItem)
    UIHeroSkinItem() { SetSize({118, 126}); }
    bool Show(const UIHeroSkinInfo& skin);
    void SetChosen(bool isChosen) { GetObject().SetLocalScale(Vec3(isChosen ? 1.0f : 0.84f)); }

private:
    void Click() { SendUp(HeroSkinSlotSelected_, m_slot); }
    int m_slot = 0;
};

// The player's heroes, one at a time: how he looks, what he can, and all that makes him better. Everything is done at once;
// what the server refuses is taken back with the player's data.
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
    Ref<UIButton> buttonEvolve, buttonAddStone, buttonPromote, buttonInventory, btnList;
    // Looks: a strip of them takes the place of the heroes'.
    Ref<UIButton> buttonHeroSkin, buttonSkinConfirm;
    Rows<UIHeroSkinItem> heroSkinGrid;
    Ref<UILabel> labelChangeSkin;

protected:
    void Created() override;
    void Attach(IUnitsProvider& heroes) override;
    void Fill(IUnitsProvider& heroes) override;
    void ShowWho(const UnitLook& who) override;
    void ShowAnother() override;
    void Summon() override; // or shows what he could do
    void Greet(const Hero& hero, const UIHeroSummonedInfo& info);

private:
    IHeroInfoProvider& Snapshot() const { return static_cast<IHeroInfoProvider&>(*GetProvider()); }
    void ShowTab(const std::string& filter);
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
    void FindItem(const std::string& item);
    void TakeOffice(const bool& isSolo) { Snapshot().UnlockCommander(isSolo); }
    void ShowAbility(const std::string& id) { panelAbility->ShowPopPanel(id); }
    void UpgradeAbility(const std::string& id);
    void PreviewAbility(const std::string& id);

    void ShowOtherLook(); // awakened, or as he was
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
    proto::GameThing m_paysHere = proto::GameAbilityCurrency; // the price of what the tab shows
};

} // namespace kelmor
