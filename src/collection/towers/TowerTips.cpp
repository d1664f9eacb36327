#include "collection/towers/TowerTips.h"

#include "collection/units/HeroCards.h"
#include "collection/units/ProgressTables.h"
#include "engine/draw/Theme.h"
#include "ui/UIUtility.h"

namespace kelmor
{

void UIPopTowerInfoPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::towerItem, &Self::qualityIcon, &Self::labelLevel, &Self::labelPower, &Self::labelInfo,
               &Self::mainStats, &Self::labelSkill>();
}

void UIPopTowerInfoPanel::Show(const UIAuxiliaryItemDetailInfo& tower)
{
    towerItem->SetSize({136, 136});
    towerItem->Show({.thing = proto::GameTower,
                     .id = tower.id,
                     .icon = tower.icon,
                     .cornerIcon = "icon_gear",
                     .itemType = UIItemType::Hero,
                     .frameColor = FrameColorOf(0, {}, tower.type),
                     .heroStar = tower.starRating,
                     .unitType = proto::TOWER});
    const ResUnitColorInfo* rarity = GetUnitColor(tower.rarity);
    UIUtility::SetImage(*qualityIcon, rarity ? rarity->Icon : std::string());
    qualityIcon->GetObject().SetActive(rarity && !rarity->Icon.empty());
    labelTitle->SetText(Text(tower.name));
    labelLevel->SetText(Text("HERO/LEVEL", {std::to_string(tower.level)}));
    labelPower->SetText(Text("HERO/POWER_IS", {UIUtility::NumFormat(tower.power)}));
    labelInfo->SetText(Text(tower.descTag));
    mainStats->SetText(tower.mainStats);
    labelSkill->SetText(Text(tower.specialSkill.displayName));
    labelSkill->SetColor(theme::kGold);
}

} // namespace kelmor
