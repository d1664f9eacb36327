#include "battle/report/GameScreenCombatReport.h"

#include "engine/Localisation.h"
#include "engine/Tween.h"
#include "engine/draw/Theme.h"
#include "platform/Sound.h"
#include "player/Stars.h"
#include "ui/Things.h"

namespace kelmor
{
using namespace proto;

void GameScreenCombatReport::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::stars, &Self::rewards>();
    type.Button<&Self::buttonConfirm>(&Self::Confirm, "ReportConfirm");
    type.Text<&Self::buttonConfirm>("COMBAT/CONTINUE");
}

void GameScreenCombatReport::Fill(CombatMgr& battle)
{
    const MsgCombatEndRsp& result = battle.Result();
    const bool isWon = result.result == CombatResult_Victory;
    labelTitle->SetText(Localisation::Get(isWon ? "COMBAT/VICTORY" : "COMBAT/DEFEAT"));
    labelTitle->SetColor(isWon ? theme::kGold : theme::kBad);
    stars->most = 3;
    if (!std::exchange(m_isShown, true)) {
        PlayUISound(isWon ? "combat_victory" : "combat_defeat");
        stars->SetStars(0);
        if (isWon) ShowStars(StarsOf(result.score));
    }
    std::vector<GameThingInfo> brought = result.rewards;
    for (const auto* more : {&result.rewardsFirstConquering, &result.rewardsFullStar})
        brought.insert(brought.end(), more->begin(), more->end());
    rewards->SetRoom({1080, 200});
    rewards->centered = true;
    rewards.Show(ThingsOf(brought));
    buttonConfirm->SetRole(ButtonRole::Main);
}

// One after the other: each is a moment of its own.
Process GameScreenCombatReport::ShowStars(int count)
{
    co_await Seconds(0.5);
    for (int i = 1; i <= count; ++i) {
        co_await Seconds(0.5);
        stars->SetStars(i);
        PlayUISound("combat_victory_star_play");
        stars->GetObject().SetLocalScale(Vec3(1.25f));
        Tweens::Scale(stars->GetObject(), Vec3(1), {.seconds = 0.25f, .ease = Ease::OutBack});
    }
}

void GameScreenCombatReport::Disabled()
{
    ProviderScreen::Disabled();
    m_isShown = m_lockTurnForward = false;
}

void GameScreenCombatReport::Confirm()
{
    CombatMgr* battle = GetProvider();
    if (battle && !std::exchange(m_lockTurnForward, true)) battle->Leave();
}

} // namespace kelmor
