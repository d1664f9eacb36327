#include "battle/report/GameScreenCombatReport.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "config/Configurations.h"
#include "engine/Localisation.h"
#include "engine/Tween.h"
#include "engine/draw/Theme.h"
#include "platform/Sound.h"
#include "player/CampaignRecords.h"
#include "player/Stars.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kStatsUnlock{"ReportStatsUnlock", ""};
}

void GameScreenCombatReport::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::stars, &Self::heroes, &Self::rewards, &Self::labelAdvice>();
    type.Button<&Self::buttonStats>(&Self::ShowStats, "ReportStats");
    type.Button<&Self::buttonRetry>(&Self::Retry, "ReportRetry");
    type.Text<&Self::buttonStats>("REPORT/STATS");
    type.Text<&Self::buttonRetry>("REPORT/AGAIN");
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
    heroes->SetRoom({1160, 190});
    heroes->centered = true;
    heroes.Show(GetPlayerHeroes(result), {.most = 7});
    const std::vector<Thing> brought = GetRewards(result);
    rewards->SetRoom({1160, 200});
    rewards->centered = true;
    rewards.Show(brought);
    labelAdvice->GetObject().SetActive(!isWon && brought.empty());
    const Battle& last = Battle::Current();
    const auto canRepeat = BattleModeFeature::Of(last.mode->mode).canRepeat;
    buttonRetry->GetObject().SetActive(canRepeat && canRepeat(last));
    buttonStats->GetObject().SetActive(CampaignRecords::IsCampaignFinished(kStatsUnlock.Get()));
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

// The server's word loads the next battle. If it refuses, the report stays.
void GameScreenCombatReport::Retry()
{
    const Battle& last = Battle::Current();
    if (!m_lockTurnForward) BattleModeFeature::Of(last.mode->mode).repeat(last);
}

Process GameScreenCombatReport::ShowStats()
{
    CombatMgr* battle = GetProvider();
    if (!battle) co_return;
    const bool wantsReplay = co_await Show(GetReportStats(battle->Result()), "screen_combatreport_btn_stats");
    if (wantsReplay && !m_lockTurnForward)
        CombatMgr::Instance().RequestCombatReplay(Battle::Current().id, proto::RM_InstantReplay);
}

} // namespace kelmor
