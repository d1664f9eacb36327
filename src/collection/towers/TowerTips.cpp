#include "collection/towers/TowerTips.h"

#include "engine/draw/Theme.h"
#include "ui/UIUtility.h"

namespace kelmor
{

void UIPopTowerInfoPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::icon, &Self::labelLevel, &Self::labelPower, &Self::labelInfo, &Self::mainStats,
               &Self::labelSkill>();
}

void UIPopTowerInfoPanel::Show(const UIAuxiliaryItemDetailInfo& tower)
{
    UIUtility::SetImage(*icon, tower.icon);
    labelTitle->SetText(Text(tower.name));
    labelLevel->SetText(Text("HERO/LEVEL", {std::to_string(tower.level)}));
    labelPower->SetText(Text("HERO/POWER_IS", {UIUtility::NumFormat(tower.power)}));
    labelInfo->SetText(Text(tower.descTag));
    mainStats->SetText(tower.mainStats);
    labelSkill->SetText(Text(tower.specialSkill.displayName));
    labelSkill->SetColor(theme::kGold);
}

} // namespace kelmor
