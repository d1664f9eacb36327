#include "collection/awakening/AwakeningChoice.h"

#include "collection/abilities/AbilityRecords.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/units/Ordered.h"
#include "ui/UIUtility.h"

namespace kelmor
{

std::optional<AwakeningTrialAbility> AwakeningAbilityOf(std::string_view heroId, std::string_view type)
{
    const ResAwakeningInfo* awakening = GetAwakeningInfo(type);
    const std::string ability = GetAwakeningAbilityFromType(type, heroId);
    const UIHeroAbilityInfo info = CreateAwakeningAbilityInfo(ability, heroId);
    if (!awakening || info.displayName.empty()) return {};
    const std::string name = Text(info.displayName).Shown();
    return AwakeningTrialAbility{.awakeningType = std::string(type),
                                 .abilityTitle = Text(awakening->awakenLoc).Shown() + Text("DOT").Shown() + name,
                                 .abilityName = name,
                                 .abilityIcon = info.icon,
                                 .abilityDesc = GetAwakeningAbilityDetail(ability, heroId)};
}

// ---- one of them

UIHeroAwakeningIconSelectHelper::UIHeroAwakeningIconSelectHelper()
{
    SetSize({760, 150});
    SetTouchable(true);
}

void UIHeroAwakeningIconSelectHelper::Describe(Type<Self>& type)
{
    type.Parts<&Self::abilityIcon, &Self::titleLabel, &Self::abilityLabel>();
    type.On(OnClick_, &Self::Click);
}

bool UIHeroAwakeningIconSelectHelper::Show(const AwakeningTrialAbility& ability)
{
    m_type = ability.awakeningType;
    UIUtility::SetImage(*abilityIcon, ability.abilityIcon, "icon_ability_unknown");
    titleLabel->SetText(ability.abilityTitle);
    abilityLabel->SetText(ability.abilityDesc);
    return true;
}

// ---- all of them

void UIHeroAwakeningAbilitySelect::Describe(Type<Self>& type)
{
    type.Parts<&Self::back, &Self::root>();
    type.Button<&Self::btnClose>(&Self::Close);
    type.Part<&Self::btnClose>([](Self&, UIButton& button) { button.TakeBackKey(); }); // because the panel is on top
}

void UIHeroAwakeningAbilitySelect::Created()
{
    back->SetTouchable(true); // nothing is touched through it
    root->SetRoom({770, 480});
}

void UIHeroAwakeningAbilitySelect::Show(const proto::MemHero& hero)
{
    std::vector<AwakeningTrialAbility> choices;
    for (const std::string& type : hero.awakening->awakenings)
        if (auto ability = AwakeningAbilityOf(hero.id, type)) choices.push_back(std::move(*ability));
    GetObject().SetActive(choices.size() > 1);
    root.Show(Ordered(std::move(choices),
                      [](const AwakeningTrialAbility& choice) { return -GetAwakeningPriority(choice.awakeningType); }));
    root->Choose(SelectedAwakening(hero));
}

} // namespace kelmor
