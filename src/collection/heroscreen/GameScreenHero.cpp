#include "collection/heroscreen/GameScreenHero.h"

#include "core/ButtonMgr.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

void GameScreenHero::Describe(Type<Self>& type)
{
    type.Parts<&Self::heroList, &Self::labelHeroName, &Self::labelProfession, &Self::labelPower, &Self::starRating,
               &Self::heroModel, &Self::statLess, &Self::statMore, &Self::panelAbility, &Self::panelEvolveup>();
    type.Part<&Self::iconRace>(ShowsTip(&Self::ExplainRace));
    type.Part<&Self::tabMain>(IsTab("main", &Self::statLess));
    type.Part<&Self::tabStats>(IsTab("stats", &Self::statMore));
    type.Part<&Self::tabSkill>(IsTab("skill", &Self::panelAbility));
    type.Text<&Self::tabMain>("HERO/TAB_GROWTH");
    type.Text<&Self::tabStats>("HERO/TAB_STATS");
    type.Text<&Self::tabSkill>("HERO/TAB_ABILITIES");
    type.Button<&Self::buttonReturn>(&Self::Back, "ExitHeroView");
    type.Button<&Self::btnLeftRotate>(&Self::Previous);
    type.Button<&Self::btnRightRotate>(&Self::Next);
    type.Button<&Self::buttonEvolve>(&Self::Evolve);
    type.Button<&Self::buttonPromote>(&Self::Promote, "HeroPromote");
    type.Button<&Self::btnSummon>(&Self::Summon, "HeroSummon");
    type.On(OnItemClicked_, &Self::SelectHero);
    type.On(OnHeroEquipButtonClicked_, &Self::Equip);
    type.On(OnButtonAbilityUpgradeClicked_, &Self::UpgradeAbility);
}

void GameScreenHero::Created()
{
    heroList->movement = UIScrollView::Movement::Horizontal;
    heroList->SetRoom({1700, 150});
}

void GameScreenHero::Attach(IHeroInfoProvider& heroes)
{
    Follow(heroes.onChanged, &Self::Changed);
    Follow(heroes.onHeroFocus, &Self::ShowAnother);
    Follow(HeroMgr::heroLevelUp, &Self::CelebrateLevel);
    Follow(HeroMgr::heroEvolved, &Self::CelebrateStar);
    Follow(HeroMgr::heroPromoted, &Self::CelebrateRank);
    panelEvolveup->HandleClosePanel();
    GetObject().GetOrAdd<TabManager>().SwitchToTab(std::exchange(heroes.forceToTab, 0));
}

void GameScreenHero::Fill(IHeroInfoProvider& heroes)
{
    heroList.Show(heroes.GetAllHeroInfo(), {.keepPlace = heroList->Count() > 0});
    const UIHeroInfo& hero = heroes.CurrentHero();
    heroList->Choose(hero.id);
    const bool isOwned = hero.IsOwned();

    labelHeroName->SetText(Text(hero.name));
    labelProfession->SetText(Text(hero.profession));
    labelPower->SetText(UIUtility::NumFormat(hero.powerValue));
    starRating->SetStars(hero.star);
    heroModel->Show(
        {.name = hero.model, .as = isOwned ? LoadType::Viewer : LoadType::Statue, .awakeningType = hero.awakeningType});
    UIUtility::SetImage(*iconRace, hero.raceInfo.icon);

    buttonEvolve->GetObject().SetActive(isOwned && hero.evolveMax > 0);
    buttonEvolve->PaintDisabled(!hero.canEvolve);
    buttonPromote->GetObject().SetActive(hero.CanPromote());
    btnSummon->GetObject().SetActive(!isOwned);
    btnSummon->PaintDisabled(!hero.canSummon);

    statLess->Show(hero);
    if (const auto own = heroes.GetCurrentSelectedHero(); own && statMore->IsActive()) statMore->Show(*own);
    if (panelAbility->IsActive()) panelAbility->Show(heroes.Abilities());
}

void GameScreenHero::SelectHero(const Thing& hero)
{
    if (hero.thing == GameHero && ButtonMgr::NotifyButtonActivate("HeroListSelect_" + hero.id))
        GetProvider()->SwitchToHero(hero.id);
}

void GameScreenHero::ShowAnother()
{
    panelEvolveup->HandleClosePanel();
    Changed();
}

Tip GameScreenHero::ExplainRace() { return UIResTipsInfo{GetProvider()->CurrentHero().raceInfo.desc}; }

void GameScreenHero::CelebrateLevel(const Hero& hero, const UIHeroLevelUpInfo& info)
{
    if (IsShown(hero)) panelEvolveup->Show(info, "HERO/LEVEL_UP");
}
void GameScreenHero::CelebrateStar(const Hero& hero, const UIHeroEvolvedInfo& info)
{
    if (IsShown(hero)) panelEvolveup->Show(info, "HERO/STAR_INCREASED");
}
void GameScreenHero::CelebrateRank(const Hero& hero, const UIHeroPromotedInfo& info)
{
    if (IsShown(hero)) panelEvolveup->Show(info, "HERO/RANK_INCREASED");
}

} // namespace kelmor
