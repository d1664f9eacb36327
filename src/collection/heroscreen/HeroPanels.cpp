#include "collection/heroscreen/HeroPanels.h"

#include "collection/items/ItemDef.h"
#include "collection/units/HeroCards.h"
#include "ui/UIUtility.h"

namespace kelmor
{

// ---- equipment

void UIHeroEquipButton::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Click); }

bool UIHeroEquipButton::Show(const UIHeroEquipSlotInfo& slot)
{
    m_slot = slot.slot;
    const bool isThere = slot.status == HeroEquipItemStatus::Available || slot.status == HeroEquipItemStatus::Craft;
    SetAlpha(slot.status == HeroEquipItemStatus::Equiped ? 1 : isThere ? 0.75f : 0.35f);
    const ItemDef* item = ItemMgr::GetInfo(slot.itemId);
    return item && UIThingCell::Show({.thing = proto::GameItem,
                                      .id = slot.itemId,
                                      .name = item->name,
                                      .icon = slot.icon,
                                      .colorRank = slot.colorRank,
                                      .bgFx = isThere});
}

// ---- the short panel

void UIHeroStatLess::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelLevel, &Self::labelXP, &Self::labelEvolve, &Self::labelRank, &Self::description,
               &Self::progressBarXP, &Self::progressBarEvolve, &Self::equipments, &Self::expItemListView>();
}

static void ShowProgress(UIProgress& bar, UILabel& label, int now, int most)
{
    bar.Set(most < 1 ? 1 : static_cast<float>(now) / static_cast<float>(most));
    label.SetText(most < 1 ? Text("COMBAT/REPORT_CAPPED")
                           : Text::Ready(UIUtility::NumFormat(now) + " / " + UIUtility::NumFormat(most)));
}

void UIHeroStatLess::Show(const UIHeroInfo& hero)
{
    labelLevel->SetText(Text("HERO/LEVEL", {std::to_string(hero.levelCurrent)}));
    ShowProgress(*progressBarXP, *labelXP, hero.expCurrent, hero.expMax);
    ShowProgress(*progressBarEvolve, *labelEvolve, hero.evolveCurrent, hero.evolveMax);
    const HeroColorInfo& rank = HeroMgr::GetHeroColorInfo(hero.colorRank);
    std::string name = "[" + rank.colorText + "]" + Text(rank.localTagRankName).Shown();
    if (!rank.localTagRankLevel.empty()) name += " " + Text(rank.localTagRankLevel).Shown();
    labelRank->SetText(name + "[-]");
    description->SetText(Text(hero.description));
    equipments->GetObject().SetActive(hero.IsOwned());
    equipments.Show(hero.equipments);
    expItemListView->GetObject().SetActive(hero.IsOwned());
    expItemListView->Show("XP", UnitKind::Hero, hero.id);
}

void UIHeroStatMore::Describe(Type<Self>& type) { type.Parts<&Self::grid>(); }
void UIHeroStatMore::Show(const Hero& hero) { grid.Show(GetStatsList(hero), {.keepPlace = true}); }

// ---- abilities

void UIHeroAbilityPanelItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::labelName, &Self::labelLevel, &Self::labelStats, &Self::labelUnlockInfo, &Self::labelCost>();
    type.Button<&Self::buttonUpgrade>(&Self::Upgrade);
}

bool UIHeroAbilityPanelItem::Show(const UIHeroAbilityInfo& ability)
{
    m_info = ability;
    const bool isOpen = !ability.IsLocked();
    UIUtility::SetImage(*icon, ability.icon, "icon_ability_unknown");
    icon->SetAlpha(isOpen ? 1 : 0.4f);
    labelName->SetText(Text(ability.displayName));
    labelLevel->SetText(isOpen ? Text("HERO/LEVEL", {std::to_string(ability.level)}) : Text());
    labelStats->SetText(ability.stats1);
    labelUnlockInfo->SetText(isOpen ? std::string() : ability.unlockInfo);
    labelCost->Show(Price{proto::GameAbilityCurrency, ability.cost});
    labelCost->GetObject().SetActive(isOpen && ability.cost > 0);
    buttonUpgrade->GetObject().SetActive(isOpen);
    buttonUpgrade->PaintDisabled(!ability.upgradable);
    buttonUpgrade->SetName("HeroAddAbility_" + ability.id);
    return true;
}

void UIHeroAbilityPanelItem::Upgrade()
{
    if (!m_info.upgradable) return Toast(m_info.unupgradableInfo, MessageType::Warning);
    SendUp(OnButtonAbilityUpgradeClicked_, Parse<int>(m_info.id).value_or(0));
}

void UIHeroAbilityPanel::Describe(Type<Self>& type) { type.Parts<&Self::items>(); }

} // namespace kelmor
