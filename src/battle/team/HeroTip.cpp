#include "battle/team/HeroTip.h"

#include "engine/Find.h"
#include "player/PlayerMgr.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{

void UIPopOpponentHeroPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::heroItem, &Self::labelName, &Self::labelUnit, &Self::labelOwnerName, &Self::labelPower,
               &Self::labelGenerate, &Self::labelInfo>();
}

void UIPopOpponentHeroPanel::Created() { On(PlayerMgr::onNameCacheUpdated, &Self::NamesCame); }

// The owner of a borrowed hero may not be known yet.
void UIPopOpponentHeroPanel::NamesCame(const std::vector<proto::IdNameMapping>& people)
{
    if (!m_hero.showOwnerName || !m_hero.ownerName.empty() || m_hero.ownerId.empty()) return;
    const auto* owner = FindIn(people, m_hero.ownerId, &proto::IdNameMapping::userId);
    if (!owner) return;
    m_hero.ownerName = owner->userName;
    labelOwnerName->SetText(Text::Plain(m_hero.ownerName));
}

void UIPopOpponentHeroPanel::Show(const UIBattlePveHeroInfo& hero)
{
    m_hero = hero;
    heroItem->Show(hero);
    labelName->SetText(Text(hero.name));
    labelUnit->SetText(hero.heroProfession.empty() ? Text() : Text(hero.heroProfession));
    labelPower->SetText(Text("HERO/POWER_IS", {hero.isBoss ? "???" : UIUtility::NumFormat(hero.power)}));
    labelOwnerName->SetText(hero.showOwnerName ? Text::Plain(hero.ownerName.empty() ? hero.ownerId : hero.ownerName) : Text());
    labelGenerate->SetText(!hero.showOwnerName && hero.ability ? Text("HERO/ENERGY_IS", {hero.energyGrowsRate}) : Text());
    labelInfo->SetText(hero.description.empty() ? Text() : Text(hero.description));
}

} // namespace kelmor
