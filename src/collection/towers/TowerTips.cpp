#include "collection/towers/TowerTips.h"

#include "collection/units/ProgressTables.h"
#include "engine/draw/Theme.h"
#include "ui/UIUtility.h"

namespace kelmor
{

void UIPopTowerInfoPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::icon, &Self::qualityIcon, &Self::labelLevel, &Self::labelPower, &Self::labelInfo,
               &Self::mainStats, &Self::labelSkill>();
}

void UIPopTowerInfoPanel::Show(const UIAuxiliaryItemDetailInfo& tower)
{
    UIUtility::SetImage(*icon, tower.icon);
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
