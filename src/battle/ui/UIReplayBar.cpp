#include "battle/ui/UIReplayBar.h"

#include "battle/Battle.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/Replays.h"
#include "battle/report/CombatReport.h"
#include "core/GameCore.h"
#include "engine/ui/UIBackButton.h"
#include "ui/Dialog.h"

namespace kelmor
{

void UIReplayBar::Describe(Type<Self>& type)
{
    type.Parts<&Self::attacker, &Self::defender, &Self::replayPauseRoot, &Self::replayBtnsRoot>();
    type.Button<&Self::btnResume>(&Self::Resume);
    type.Button<&Self::btnReplay>(&Self::Replay);
    type.Button<&Self::btnStats>(&Self::ShowStats);
    type.Button<&Self::btnShare>(&Self::Share);
    type.Button<&Self::btnRevenge>(&Self::Revenge);
    type.Button<&Self::btnLeave>(&Self::Leave);
    type.Text<&Self::btnResume>("REPLAY/RESUME");
    type.Text<&Self::btnReplay>("REPORT/WATCH");
    type.Text<&Self::btnStats>("REPORT/STATS");
    type.Text<&Self::btnShare>("REPLAY/SHARE");
    type.Text<&Self::btnRevenge>("REPLAY/REVENGE");
    type.Text<&Self::btnLeave>("REPLAY/LEAVE");
}

void UIReplayBar::Begin()
{
    m_isFinished = false;
    replayPauseRoot->GetObject().SetActive(false);
    const UICombatReplayInfo info = GetCombatReplayInfo();
    attacker->Show(info.attacker.name, info.attacker.icon, info.attacker.iconFrame);
    defender->Show(info.defender.name, info.defender.icon, info.defender.iconFrame);
}

void UIReplayBar::Open()
{
    const UICombatReplayInfo info = GetCombatReplayInfo();
    btnResume->GetObject().SetActive(!m_isFinished);
    btnReplay->GetObject().SetActive(m_isFinished);
    btnStats->GetObject().SetActive(m_isFinished);
    btnShare->GetObject().SetActive(m_isFinished && info.showShare);
    btnRevenge->GetObject().SetActive(m_isFinished && info.showRevenge);
    btnLeave->GetObject().GetOrAdd<UIBackButton>().SetEnabled(m_isFinished); // in a pause, the key continues the replay
    replayPauseRoot->GetObject().SetActive(true);
    replayBtnsRoot->Reposition();
}

void UIReplayBar::Pause()
{
    if (GameCore::IsPaused()) return Resume();
    GameCore::Pause();
    Open();
}

void UIReplayBar::Finish()
{
    m_isFinished = true;
    Open();
}

void UIReplayBar::Resume()
{
    replayPauseRoot->GetObject().SetActive(false);
    if (GameCore::IsPaused()) GameCore::Resume();
}

void UIReplayBar::Leave()
{
    Resume();
    CombatMgr::Instance().Leave();
}

void UIReplayBar::Replay() { Replays::Replay(); }
void UIReplayBar::Share() { Replays::Share(); }
void UIReplayBar::Revenge() { Replays::Revenge(); }

Process UIReplayBar::ShowStats()
{
    UICombatReportStats stats = GetReportStats({});
    stats.canShare = false; // the bar has its own button for this
    if (co_await Show(std::move(stats), "replay_btn_stats") == StatsWish::Replay) Replay();
}

} // namespace kelmor
