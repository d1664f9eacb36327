#include "battle/report/ReportWidgets.h"

#include "assets/Effects.h"
#include "core/Ask.h"
#include "engine/Tween.h"
#include "engine/draw/Theme.h"
#include "platform/Sound.h"
#include "ui/UIUtility.h"

namespace kelmor
{

namespace
{
// Enemies wear red, as in the battle: returns "foe_wenna" for "portrait_wenna", if there is such a picture.
std::string EnemyPortrait(const std::string& portrait)
{
    constexpr std::string_view kOwn = "portrait_";
    if (!portrait.starts_with(kOwn)) return portrait;
    std::string foe = "foe_" + portrait.substr(kOwn.size());
    return UIUtility::GetUITexture(foe) ? foe : portrait;
}
} // namespace

void PopIn(Object& object, double delay)
{
    object.SetLocalScale(Vec3(0.001f));
    Tweens::Scale(object, Vec3(1), {.seconds = 0.3, .delay = delay, .ease = Ease::OutBack, .name = "PopIn"});
}

// ---- heroes

void UIReportHeroItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::model, &Self::troopIcon, &Self::expBar, &Self::stars, &Self::labelLevel, &Self::labelExp,
               &Self::labelTroopTacit, &Self::iconTacit>();
}

bool UIReportHeroItem::Show(const UICombatReportHeroInfo& hero)
{
    model->Show({.name = hero.model, .awakeningType = hero.awakeningType, .greets = !hero.isDead});
    troopIcon->GetObject().SetActive(!hero.troopIcon.empty());
    troopIcon->Show({.thing = proto::GameTroop, .icon = hero.troopIcon});
    model->SetAlpha(hero.isDead ? 0.4f : 1);
    troopIcon->SetAlpha(hero.isDead ? 0.4f : 1);
    const bool hasTacit = hero.isTacitFull || hero.tacitGain > 0;
    iconTacit->GetObject().SetActive(hasTacit);
    labelTroopTacit->GetObject().SetActive(hasTacit);
    labelTroopTacit->SetText(hero.isTacitFull ? Text("TROOP/TACIT_VALUE_FULL")
                                              : Text::Plain("+" + std::to_string(hero.tacitGain)));
    stars->SetStars(hero.starRating);
    m_level = hero.level;
    labelLevel->SetText(std::to_string(hero.levelUped ? hero.level - 1 : hero.level));
    m_levelUped = hero.levelUped;
    const bool hasFallen = hero.isHealth && hero.expCurrent <= 0;
    const bool hasLearnt = hero.addExp > 0 || hero.levelUped || hero.capped; // no hero does at the highest level
    expBar->GetObject().SetActive(hero.isHealth ? !hasFallen : hasLearnt);
    const Color& color = hero.isHealth ? theme::kGood : theme::kGold;
    expBar->SetColors(theme::kInset, color, color);
    expBar->Set(hero.expLast);
    if (hero.delay > 0) PopIn(GetObject(), hero.delay);
    const float end = hero.expCurrent + (hero.levelUped ? 1.0f : 0.0f);
    if (end != hero.expLast)
        Tweens::Value(GetObject(), hero.expLast, end,
                      {.seconds = 2, .delay = displayDelay, .ease = Ease::Linear, .name = "Exp"})
            .OnStep(*this, &UIReportHeroItem::updateFloat);
    if (hero.capped) expBar->Set(1);
    labelExp->SetColor(hero.capped ? theme::kMuted : theme::kText);
    const bool isCounted = !hero.isHealth && !hero.capped && !hero.levelUped && hero.addExp > 0;
    const std::string gain = hero.addExp > 0 ? "+" + std::to_string(hero.addExp) : std::string();
    const Text state = hero.isHealth ? Text(hasFallen ? "REPORT/FALLEN" : "REPORT/HEALTH")
                       : hero.capped ? Text("REPORT/CAPPED")
                                     : Text::Ready(gain);
    if (isCounted)
        labelExp->SetPlayInfo(0, hero.addExp, 2, displayDelay + 0.1f, "+{0}");
    else // also ends an earlier count
        labelExp->SetPlayInfo(0, 0, 0, 0, state.Shown());
    return true;
}

void UIReportHeroItem::updateFloat(const float& value)
{
    constexpr float kNearly = 0.9f;
    if (value > kNearly && std::exchange(m_levelUped, false)) ShowLevelUp();
    expBar->Set(value > 1 ? value - 1 : value);
}

void UIReportHeroItem::ShowLevelUp()
{
    labelLevel->SetText(std::to_string(m_level));
    labelExp->SetText(Text("REPORT/LEVEL_UP", {std::to_string(m_level)}));
    labelExp->SetColor(theme::kGold);
    labelExp->GetObject().SetLocalScale(Vec3(1.5f));
    Tweens::Scale(labelExp->GetObject(), Vec3(1), {.seconds = 0.3, .ease = Ease::OutBack});
    PlayEffect("fx_ui_hero_ability_levelup", model->GetObject());
    model->Cheer();
    PlayUISound("combat_hero_level_up");
}

// ---- enemies

void UIReportEnemyItem::Describe(Type<Self>& type) { type.Parts<&Self::portrait, &Self::hpBar, &Self::iconDead>(); }

bool UIReportEnemyItem::Show(const UIReportEnemyInfo& enemy)
{
    portrait->Show({.thing = proto::GameHero, .icon = EnemyPortrait(enemy.icon), .frameColor = enemy.frame});
    const bool hasFallen = enemy.left <= 0;
    portrait->SetAlpha(hasFallen ? 0.35f : 1);
    iconDead->GetObject().SetActive(hasFallen);
    hpBar->GetObject().SetActive(!hasFallen);
    hpBar->SetColors(theme::kInset, theme::kBad, theme::kBad);
    hpBar->Set(enemy.left);
    return true;
}

// ---- what it brought

bool UIBroughtItem::Show(const BroughtThing& brought)
{
    UIThingCell::Show(brought.thing);
    if (std::exchange(m_landed, brought.Key()) == brought.Key()) return true;
    PopIn(GetObject(), brought.delay);
    Cancel(&Self::Land);
    Later(brought.delay, &Self::Land);
    return true;
}

void UIBroughtItem::Land() { PlayUISound("combat_report_item_lands"); }

void UIBroughtItem::Disabled()
{
    UIThingCell::Disabled();
    m_landed.clear();
}

// ---- statistics

void UICombatReportStatsItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::portrait, &Self::dealtBar, &Self::takenBar, &Self::healedBar, &Self::labelDealt, &Self::labelTaken,
               &Self::labelHealed, &Self::labelEnergy, &Self::labelLevel>();
}

bool UICombatReportStatsItem::Show(const UICombatReportHeroStatsInfo& army)
{
    portrait->Show(
        {.thing = proto::GameHero, .id = army.id, .icon = army.icon, .frameColor = army.frame, .heroStar = army.starRating});
    labelLevel->GetObject().SetActive(army.level > 0);
    labelLevel->SetText(std::to_string(army.level));
    const auto show = [](UIProgress& bar, UILabel& label, const Color& color, float share, int amount) {
        bar.SetColors(theme::kInset, color, color);
        bar.Set(share);
        label.SetText(UIUtility::NumFormat(amount));
    };
    show(*dealtBar, *labelDealt, theme::kGold, army.dealtProgress, army.damageDealt);
    show(*takenBar, *labelTaken, theme::kBad, army.takenProgress, army.damageTaken);
    show(*healedBar, *labelHealed, theme::kGood, army.healingDealtProgress, army.healingDealt);
    labelEnergy->SetText(UIUtility::StatsFormat(army.energyCount));
    return true;
}

void GameDialogCombatReportStats::Describe(Type<Self>& type)
{
    type.Parts<&Self::playerValue, &Self::opponentValue, &Self::spellValueLabel, &Self::battleId, &Self::buttons>();
    type.Parts<&Self::labelPlayer, &Self::labelOpponent, &Self::playerHeroes, &Self::opponentHeros>();
    type.Button<&Self::buttonReplay>(&Self::Replay, "ReportReplay");
    type.Button<&Self::btnShare>(&Self::Share, "ReportShare");
    type.Text<&Self::btnShare>("REPLAY/SHARE");
    type.Button<&Self::btnRevenge>(&Self::Revenge);
    type.Text<&Self::btnRevenge>("REPLAY/REVENGE");
    type.Button<&Self::buttonClose>(&Self::Leave);
    type.Text<&Self::buttonReplay>("REPORT/WATCH");
    type.Text<&Self::buttonClose>("REPORT/CLOSE");
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogCombatReportStats::Fill(const UICombatReportStats& stats)
{
    labelPlayer->SetText(Text::Plain(stats.playerName));
    labelOpponent->SetText(Text::Plain(stats.opponentName));
    const auto total = [](int damage, int healing) {
        return Text("REPORT/TOTAL", {UIUtility::NumFormat(damage), UIUtility::NumFormat(healing)});
    };
    playerValue->SetText(total(stats.playerDamageSummary, stats.playerHealingSummary));
    opponentValue->SetText(total(stats.opponentDamageSummary, stats.opponentHealingSummary));
    const bool hasSpell = stats.spellDamage > 0 || stats.spellHealing > 0;
    spellValueLabel->GetObject().SetActive(hasSpell);
    buttons->GetObject().SetLocalPosition({hasSpell ? 110 : 0, -406, 0}); // beside it, or in the middle
    spellValueLabel->SetText(stats.spellDamage > 0 ? Text("REPORT/SPELL_DAMAGE", {UIUtility::NumFormat(stats.spellDamage)})
                                                   : Text("REPORT/SPELL_HEALING", {UIUtility::NumFormat(stats.spellHealing)}));
    battleId->SetText(Text("HISTORY/BATTLE_ID", {std::to_string(stats.battleId)}));
    buttonReplay->GetObject().SetActive(stats.canReplay);
    btnShare->GetObject().SetActive(stats.canShare);
    btnRevenge->GetObject().SetActive(stats.canAvenge);
    buttonReplay->PaintDisabled(stats.mustChoose);
    buttons->Reposition();
    for (auto* rows : {&playerHeroes, &opponentHeros}) (*rows)->SetRoom({620, 624});
    // Five armies fill the list. With more, half of the sixth is visible, so that the player scrolls.
    const auto gapOf = [](const auto& armies) { return armies.size() > 5 ? 2.0f : 12.0f; };
    playerHeroes->gap = gapOf(stats.playerHeroes);
    opponentHeros->gap = gapOf(stats.opponentHeros);
    playerHeroes.Show(stats.playerHeroes);
    std::vector<UICombatReportHeroStatsInfo> opponents = stats.opponentHeros;
    for (UICombatReportHeroStatsInfo& army : opponents) army.icon = EnemyPortrait(army.icon);
    opponentHeros.Show(std::move(opponents));
}

// The choice can't be made afterwards.
void GameDialogCombatReportStats::Do(StatsWish wish)
{
    if (wish == StatsWish::Replay && Info().mustChoose) return Toast("PRE_BATTLE_LOOT_WARN", MessageType::Warning);
    Reply(wish);
}

} // namespace kelmor
