#include "collection/units/UnitTips.h"

#include "collection/heroes/HeroTables.h"
#include "core/Game.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "ui/RankColor.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{

void UIAbilityCostBar::Describe(Type<Self>& type) { type.Fields<&Self::m_cost>(); }

void UIAbilityCostBar::SetCost(int cost)
{
    if (std::exchange(m_cost, std::clamp(cost, 0, 100)) != m_cost) Changed();
}

void UIAbilityCostBar::Draw(Canvas& canvas, const Rect& area) const
{
    const float size = area.height * 0.72f, gap = 5, group = 9;
    float left = area.x + 2;
    for (int i = 0; i < m_cost; ++i) {
        const Rect piece{left, area.y + (area.height - size) / 2, size, size};
        canvas.Fill(Shape::Box(piece, size * 0.3f), Paint::Down({Color::Hex(0xFFE29A), theme::kGoldDeep}));
        canvas.Outline(Shape::Box(piece, size * 0.3f), theme::kNight.WithAlpha(0.8f), 1.5f);
        left += size + (i % 3 == 2 ? group : gap);
    }
}

void UIProfessionTips::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelSkillName, &Self::labelLevel, &Self::energyGrid, &Self::starGrid, &Self::labelStar,
               &Self::labelDescription, &Self::labelStats, &Self::labelScale, &Self::labelNext, &Self::labelNextStats>();
}

void UIProfessionTips::Created()
{
    for (UILabel* text : {labelStats.Get(), labelScale.Get(), labelNextStats.Get()}) text->SetOverflow(Overflow::GrowHeight);
}

void UIProfessionTips::Show(const UIProfessionAbility& info)
{
    const UIHeroAbilityInfo& ability = info.ability;
    const int stars = HeroTables::GetProfessionAbilityStar(ability.level);
    const bool hasNextStar = info.growsWithStars && stars < HERO_MAX_STAR;
    const bool hasNextLevel = ability.isNormalAbility() && !ability.isAutoChessHero && ability.stats2 != ability.stats4;
    const bool hasNext = !ability.stats2.empty() && (hasNextStar || hasNextLevel);
    labelSkillName->SetText(Text(ability.displayName));
    labelDescription->SetText(Text(ability.description));
    labelStats->SetText(ability.stats1);
    labelScale->SetText(ability.stats3);
    starGrid->GetObject().SetActive(info.growsWithStars);
    starGrid->SetStars(stars);
    labelStar->SetText(info.growsWithStars ? Text("STAR").Shown() + " " + UIUtility::NumFormat(stars) : std::string());
    const bool hasLevel = ability.isNormalAbility() && ability.level > 0;
    labelLevel->GetObject().SetActive(hasLevel);
    labelLevel->SetText(hasLevel ? Text("HERO/LEVEL", {std::to_string(ability.level)}) : Text());
    energyGrid->SetCost((ability.energyCost + 9) / 10);
    energyGrid->GetObject().SetActive(ability.energyCost > 0);
    for (UILabel* label : {labelNext.Get(), labelNextStats.Get()}) label->GetObject().SetActive(hasNext);
    labelNext->SetText(Text(hasNextStar ? "ABILITY/NEXT_STAR" : "ABILITY/NEXT_LEVEL"));
    labelNextStats->SetText(ability.stats2);
}

void UIAwakeningScrollPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::iconScrollFrame, &Self::iconScrollHero, &Self::labelName, &Self::labelInfo>();
}

void UIAwakeningScrollPanel::Show(const UIAwakeningScrollDetail& scroll)
{
    labelName->SetText(Text(scroll.name));
    labelInfo->SetText(scroll.desc);
    UIUtility::SetImage(*iconScrollHero, scroll.iconHero);
    UIUtility::SetImage(*iconScrollFrame, scroll.iconFrame);
}

void UIAwakeningShardPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::iconShardFrame, &Self::iconShardHero, &Self::labelName, &Self::labelInfo, &Self::labelCost>();
}

void UIAwakeningShardPanel::Show(const UIAwakeningShardDetail& shard)
{
    labelName->SetText(shard.name);
    labelInfo->SetText(shard.desc);
    labelCost->GetObject().SetActive(shard.value > 0);
    labelCost->Show(shard.currency, shard.value);
    UIUtility::SetImage(*iconShardHero, shard.iconHero);
    UIUtility::SetImage(*iconShardFrame, shard.iconFrame);
    labelName->SetColor(RankColor(shard.colorRank));
}

void UIPopupAbilityInfoPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::heroName, &Self::skillName, &Self::grid, &Self::description>();
}

void UIPopupAbilityInfoPanel::Show(const UIArmyAbilityInfo& info)
{
    grid->GetObject().SetActive(info.isEnergyCost);
    if (info.isEnergyCost && info.ability) grid->SetCost((info.ability->abilityEnergyCost + 9) / 10);
    heroName->SetText(info.isEnergyCost ? Text() : Text(info.name));
    description->SetText(info.detail);
    if (!info.ability) return;
    skillName->SetText(Text(info.ability->abilityName));
    UIUtility::SetImage(*icon, info.ability->abilityIcon);
}

const Feature unitTips = [](Game&) {
    Tips::Add<UIProfessionTips>("show_profession_ability_tips");
    Tips::Add<UIAwakeningScrollPanel>();
    Tips::Add<UIAwakeningShardPanel>();
    Tips::Add<UIPopupAbilityInfoPanel>();
};

} // namespace kelmor
