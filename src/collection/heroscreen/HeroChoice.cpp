#include "collection/heroscreen/HeroChoice.h"

#include "collection/abilities/AbilityRecords.h"
#include "collection/heroes/HeroMgr.h"
#include "ui/UIUtility.h"

namespace kelmor
{

std::vector<UIHeroAbilityInfo> AbilitiesOf(const Hero& hero)
{
    std::vector<UIHeroAbilityInfo> abilities;
    for (int slot = 1; slot < HERO_ABILITY_SLOT_NUMBER; ++slot)
        if (auto ability = CreatAbilityInfo(hero, slot, false)) {
            ability->upgradable = false;
            ability->unupgradableInfo.clear();
            ability->stats2.clear(); // of the next level
            ability->cost = 0;
            abilities.push_back(std::move(*ability));
        }
    return abilities;
}

UnitLook LookOf(const Hero& hero, const std::string& awakeningType)
{
    const HeroDef* def = HeroMgr::GetDef(hero.Id());
    if (!def) return {};
    return {.id = def->id,
            .name = def->DisplayName,
            .profession = def->Profession,
            .star = hero.info.star,
            .power = hero.info.power,
            .model = {.name = HeroMgr::GetModel(*def, hero.info.star, hero.SkinSlot()),
                      .awakeningType = awakeningType,
                      .greets = true},
            .iconRarity = def->RarityIcon,
            .locTagRarityDesc = def->LocTagRarityDesc,
            .isOwned = true};
}

void HeroChoiceScreen::Describe(Type<Self>& type)
{
    type.Parts<&Self::panelAbility, &Self::statMore, &Self::abilityWindow, &Self::dragSelectPanel, &Self::heroSelectedInfo,
               &Self::labelTime, &Self::iconRole>();
    type.Part<&Self::tabSkill>(IsTab("skill", &Self::panelAbility));
    type.Part<&Self::tabStats>(IsTab("stats", &Self::statMore));
    type.Text<&Self::tabSkill>("HERO/TAB_ABILITIES");
    type.Text<&Self::tabStats>("HERO/TAB_STATS");
    type.Button<&Self::btnAutoSelect>(&Self::AutoSelect, "HeroFill");
    type.Text<&Self::btnAutoSelect>("HERO/FILL_UP");
    type.Button<&Self::btnApply>(&Self::Apply, "HeroesGo");
    type.On(OnTabFilterChanged_, &Self::ShowTab);
    type.On(OnAbilityPress_, &Self::ShowAbility);
    type.On(OnButtonAbilityPreviewClicked_, &Self::PreviewAbility);
}

void HeroChoiceScreen::Created()
{
    UnitScreen::Created();
    buttonReturn->TakeBackKey();
    heroModel->SetTouchable(false); // swiping selects another hero instead of rotating the model
    On(dragSelectPanel->OnHeroDragSelect, &Self::Neighbour);
    On(selectItemListView->onChosenTapped, &Self::Summon);
}

void HeroChoiceScreen::Attach(IUnitsProvider& units)
{
    UnitScreen::Attach(units);
    abilityWindow->Vanish();
}

void HeroChoiceScreen::Fill(IUnitsProvider& units)
{
    UnitScreen::Fill(units);
    auto& choice = dynamic_cast<IHeroChoice&>(units);
    const std::string& id = units.Focused();
    const HeroDef* def = HeroMgr::GetDef(id);
    UIUtility::SetImage(*iconRole, def ? def->RoleIcon : "");
    const bool isIn = choice.IsSelected(id);
    btnSummon->GetObject().SetActive(isIn || (!id.empty() && !choice.IsComplete()));
    btnSummon->SetRole(isIn ? ButtonRole::Quiet : ButtonRole::Usual);
    btnSummon->SetText(Text(isIn ? "HERO/LEAVE_BEHIND" : "HERO/TAKE_ALONG"));
    btnAutoSelect->PaintDisabled(choice.IsComplete());
    heroSelectedInfo->SetText(Text("HERO/WHO_GOES", {std::to_string(choice.Count()), std::to_string(choice.Most())}));
    if (panelAbility->IsActive()) panelAbility->Show(choice.Abilities());
}

void HeroChoiceScreen::ShowAnother()
{
    abilityWindow->Vanish();
    UnitScreen::ShowAnother();
}

void HeroChoiceScreen::AutoSelect() { dynamic_cast<IHeroChoice&>(*GetProvider()).AutoSelect(); }

void HeroChoiceScreen::PreviewAbility(const std::string& id)
{
    const StageWish model = GetProvider()->Look().model;
    if (const UIHeroAbilityInfo* ability = panelAbility->Find(id))
        abilityWindow->Preview(model.name, model.awakeningType, ability->name);
}

} // namespace kelmor
