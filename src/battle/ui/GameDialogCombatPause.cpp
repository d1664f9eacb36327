#include "battle/ui/GameDialogCombatPause.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "config/Deadline.h"
#include "config/Friendly.h"
#include "core/GameCore.h"
#include "ui/UIScreenBlur.h"

#include <cmath>

namespace kelmor
{

void GameDialogCombatPause::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::content, &Self::panelConfirm, &Self::labelTime>();
    type.Button<&Self::buttonResume>(&Self::Resume);
    type.Button<&Self::buttonRetreat>(&Self::Retreat);
    type.Button<&Self::buttonContinue>(&Self::Resume);
    type.Button<&Self::buttonConfirm>(&Self::Confirm);
    type.Text<&Self::buttonResume>("COMBAT/RESUME");
    type.Text<&Self::buttonRetreat>("COMBAT/RETREAT");
    type.Text<&Self::buttonContinue>("COMBAT/RESUME");
    type.Text<&Self::buttonConfirm>("COMBAT/RETREAT");
}

void GameDialogCombatPause::Enabled()
{
    UIScreenBlur::Set(GetObject(), true);
    Ask(false);
    GameCore::Pause();
    GameCore::RestoreSleep();
    ProviderDialog::Enabled();
}

void GameDialogCombatPause::Disabled()
{
    ProviderDialog::Disabled();
    GameCore::Resume();
    if (CombatMgr::Exists() && CombatMgr::Instance().IsInCombat()) GameCore::PreventSleep();
}

void GameDialogCombatPause::Fill(CombatMgr& battle)
{
    const struct Battle& current = Battle::Current();
    const bool isPvp = current.mode->mode == proto::BATTLE_MODE_SIEGE;
    const bool countsSoFar = current.mode->isBoss || current.mode->mode == proto::BATTLE_MODE_AWAKENING || current.rules;
    title->SetText(Text(isPvp ? "PVP/RETREAT_TITLE" : "BATTLE_PAUSE_RETREAT_DLG_TITLE"));
    const bool isTournament = current.mode->mode == proto::BATTLE_MODE_TOURNAMENT;
    content->SetText(Text(isPvp          ? "PVP/RETREAT_MESSAGE"
                          : isTournament ? "COMBAT/RETREAT_FALLEN"
                          : countsSoFar  ? "COMBAT/RETREAT_COUNTS"
                                         : "BATTLE_PAUSE_RETREAT_DLG_MESSAGE"));
    buttonRetreat->SetClickable(battle.CanRetreat());
}

void GameDialogCombatPause::Update()
{
    const struct Battle& current = Battle::Current();
    const auto until = GetProvider() ? BattleModeFeature::Of(current.mode->mode).fightUntil : nullptr;
    const Deadline end = until ? until(current) : Deadline();
    const bool isBound = !current.isReplay && !current.mode->mayRetreat;
    labelTime->GetObject().SetActive(end.IsSet() || isBound);
    if (!end) return labelTime->SetText(isBound ? Text("COMBAT/LEAVING_FELLS") : Text());
    labelTime->SetText(Text("TIME_LEFT", {KUtility::DayTimeToString(std::ceil(end.Remaining()))}));
    if (end.HasPassed()) Close();
}

void GameDialogCombatPause::Ask(bool isAsked)
{
    panelConfirm->GetObject().SetActive(isAsked);
    buttonResume->GetObject().SetActive(!isAsked);
    buttonRetreat->GetObject().SetActive(!isAsked);
}

void GameDialogCombatPause::Retreat()
{
    const CombatMgr* battle = GetProvider();
    battle && battle->NotRetreatConfirm() ? Confirm() : Ask(true);
}

void GameDialogCombatPause::Confirm()
{
    CombatMgr* battle = GetProvider();
    Close();
    if (battle) battle->Retreat();
}

} // namespace kelmor
