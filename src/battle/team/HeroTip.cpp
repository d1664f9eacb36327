#include "battle/team/HeroTip.h"

#include "ui/UIUtility.h"

namespace kelmor
{

void UIPopOpponentHeroPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::heroItem, &Self::labelName, &Self::labelUnit, &Self::labelOwnerName, &Self::labelPower,
               &Self::labelGenerate, &Self::labelInfo>();
}

void UIPopOpponentHeroPanel::Show(const UIBattlePveHeroInfo& hero)
{
    heroItem->Show(hero);
    labelName->SetText(Text(hero.name));
    labelUnit->SetText(hero.heroProfession.empty() ? Text() : Text(hero.heroProfession));
    labelPower->SetText(Text("HERO/POWER_IS", {hero.isBoss ? "???" : UIUtility::NumFormat(hero.power)}));
    labelOwnerName->SetText(hero.showOwnerName ? Text::Plain(hero.ownerName.empty() ? hero.ownerId : hero.ownerName) : Text());
    labelGenerate->SetText(!hero.showOwnerName && hero.ability ? Text("HERO/ENERGY_IS", {hero.energyGrowsRate}) : Text());
    labelInfo->SetText(hero.description.empty() ? Text() : Text(hero.description));
}

} // namespace kelmor
