#include "collection/runes/RuneChanges.h"

#include "collection/heroes/HeroStats.h"
#include "collection/runes/RuneViews.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
struct Row
{
    HeroStatsEnum stat;
    float scale = 1;
    UIValueType type = UIValueType::Number;
};
constexpr Row kRows[] = {
    {HeroStatsEnum::Health},
    {HeroStatsEnum::PhysicalDef},
    {HeroStatsEnum::MagicalDef},
    {HeroStatsEnum::PhysicalPower},
    {HeroStatsEnum::MagicalPower},
    {HeroStatsEnum::PhysicalPen},
    {HeroStatsEnum::MagicalPen},
    {HeroStatsEnum::BasicAttackCycleTime, 1, UIValueType::Percentage},
    {HeroStatsEnum::BasicAttackDamage},
    {HeroStatsEnum::CriticalChance, 1, UIValueType::Percentage},
    {HeroStatsEnum::CriticalBonus, 100, UIValueType::Percentage},
    {HeroStatsEnum::LifeSteal, 1, UIValueType::Percentage},
    {HeroStatsEnum::CooldownReduction, 1, UIValueType::Percentage},
    {HeroStatsEnum::EnergyRate, 60.0f / 10}, // per minute
};
} // namespace

MemHero WithRune(MemHero hero, const Rune& rune)
{
    std::erase_if(hero.runes, [&](const Rune& worn) { return worn.slot == rune.slot; });
    hero.runes.push_back(rune);
    return hero;
}

MemHero WithoutRune(MemHero hero, int rune)
{
    std::erase_if(hero.runes, [=](const Rune& worn) { return worn.id == rune; });
    return hero;
}

std::vector<UIHeroStatChangedEntry> RuneChanges(const MemHero& before, const MemHero& after)
{
    std::vector<UIHeroStatChangedEntry> changes;
    const HeroStatsState was = GetHeroStats(before), is = GetHeroStats(after);
    for (const Row& row : kRows) {
        float then = GetForceFloat(was, row.stat) * row.scale, now = GetForceFloat(is, row.stat) * row.scale;
        if (row.stat == HeroStatsEnum::BasicAttackCycleTime) { // as the number of attacks in the time that 100 took before
            now = now > 0 ? 100 * then / now : 0;
            then = 100;
        }
        if (std::abs(now - then) < 0.005f) continue;
        changes.push_back({.name = Text(SnapshotUtility::GetLocalizationAttr(StatName(row.stat))).Shown(),
                           .oldValue = then,
                           .newValue = now,
                           .valueType = row.type});
    }

    std::vector<UIRuneStatsInfo> gained = SnapshotUtility::GetSets(after.runes), lost;
    for (const UIRuneStatsInfo& set : SnapshotUtility::GetSets(before.runes)) {
        const auto same = std::ranges::find(gained, set.setSerial, &UIRuneStatsInfo::setSerial);
        same == gained.end() ? lost.push_back(set) : static_cast<void>(gained.erase(same));
    }
    const auto tell = [&](const UIRuneStatsInfo& set, bool isActive) {
        changes.push_back({.name = Text(RuneMgr::GetSetDef(set.setSerial).name).Shown(),
                           .oldValue = isActive ? 0.0f : 1.0f,
                           .newValue = isActive ? 1.0f : 0.0f,
                           .formatStr = Text(isActive ? "RUNE/SET_ACTIVE" : "RUNE/SET_DEACTIVE").Shown()});
    };
    for (const UIRuneStatsInfo& set : gained) tell(set, true);
    for (const UIRuneStatsInfo& set : lost) tell(set, false);
    return changes;
}

UIRuneChangeItem::UIRuneChangeItem()
{
    SetSize({242, 30});
    SetFontSize(25);
}

bool UIRuneChangeItem::Show(const UIHeroStatChangedEntry& change)
{
    const bool isBetter = change.changedValue() > 0;
    const std::string number = (isBetter ? "+" : "-") + UIUtility::StatsFormat(change.changedValue()) +
                               (change.valueType == UIValueType::Percentage ? "%" : "");
    SetText(change.name + (isBetter ? " [7CE35A]" : " [FF6A55]") + (change.formatStr.empty() ? number : change.formatStr) +
            "[-]");
    return true;
}

} // namespace kelmor
