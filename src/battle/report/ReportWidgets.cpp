#include "battle/report/ReportWidgets.h"

#include "engine/Tween.h"
#include "engine/draw/Theme.h"

namespace kelmor
{

void UIReportHeroItem::Describe(Type<Self>& type) { type.Parts<&Self::portrait, &Self::expBar, &Self::labelExp>(); }

bool UIReportHeroItem::Show(const UICombatReportHeroInfo& hero)
{
    portrait->Show({.thing = proto::GameHero, .id = hero.id, .icon = hero.icon, .heroStar = hero.starRating});
    portrait->SetAlpha(hero.isDead ? 0.4f : 1);
    expBar->Set(hero.levelUped ? 0 : hero.expLast);
    if (hero.expCurrent != expBar->Value())
        Tweens::Value(GetObject(), expBar->Value(), hero.expCurrent, {.seconds = 1, .delay = 1, .name = "Exp"})
            .OnStep(*expBar, &UISlider::Set);
    const std::vector<std::string> level{std::to_string(hero.level)};
    labelExp->SetText(hero.levelUped    ? Text("REPORT/LEVEL_UP", level)
                      : hero.addExp > 0 ? Text::Plain("+" + std::to_string(hero.addExp))
                                        : Text("REPORT/LEVEL", level));
    return true;
}

void UICombatReportStatsItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::portrait, &Self::dealtBar, &Self::takenBar, &Self::healedBar, &Self::labelDealt, &Self::labelTaken,
               &Self::labelHealed>();
}

bool UICombatReportStatsItem::Show(const UICombatReportHeroStatsInfo& army)
{
    portrait->Show({.thing = proto::GameHero, .id = army.id, .icon = army.icon, .heroStar = army.starRating});
    const auto show = [](UIProgress& bar, UILabel& label, const Color& color, float share, int amount) {
        bar.SetColors(theme::kInset, color, color);
        bar.Set(share);
        label.SetText(std::to_string(amount));
    };
    show(*dealtBar, *labelDealt, theme::kGold, army.dealtProgress, army.damageDealt);
    show(*takenBar, *labelTaken, theme::kBad, army.takenProgress, army.damageTaken);
    show(*healedBar, *labelHealed, theme::kGood, army.healingDealtProgress, army.healingDealt);
    return true;
}

void GameDialogCombatReportStats::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelPlayer, &Self::labelOpponent, &Self::playerHeroes, &Self::opponentHeros>();
    type.Button<&Self::buttonReplay>(&Self::Replay, "ReportReplay");
    type.Button<&Self::buttonClose>(&Self::Leave);
    type.Text<&Self::buttonReplay>("REPORT/WATCH");
    type.Text<&Self::buttonClose>("REPORT/CLOSE");
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogCombatReportStats::Fill(const UICombatReportStats& stats)
{
    labelPlayer->SetText(Text::Plain(stats.playerName));
    labelOpponent->SetText(Text::Plain(stats.opponentName));
    for (auto* rows : {&playerHeroes, &opponentHeros}) (*rows)->SetRoom({620, 640});
    playerHeroes.Show(stats.playerHeroes);
    opponentHeros.Show(stats.opponentHeros);
}

} // namespace kelmor
