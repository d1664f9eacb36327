#pragma once

#include "battle/ui/CombatChoices.h"
#include "battle/ui/UICombatCommanderBar.h"
#include "battle/ui/UICombatSide.h"
#include "battle/ui/UIReplayBar.h"
#include "battle/ui/UISkillHits.h"
#include "battle/ui/UISpellButton.h"

namespace kelmor
{

// The screen in battle: the player's heroes below; the clock, the progress of the fight and the bars of bosses above. In a
// replay the replay bar takes the place of the heroes' cards.
class GameScreenCombatNew : public CombatChoicesScreen, public IGameScreenPreloadable
{
    COMPONENT(GameScreenCombatNew)
    Ref<UICombatCommanderBar> commanderBarPlayer;
    Ref<UIEnergyGrid> energyGrid;
    Ref<UISkillHits> skillHitRoot;
    Ref<UISpellButton> spell;
    Ref<UIReplayBar> replayRoot;
    Ref<UILabel> pvpTimeCountDown, battleId, progressTime;
    Ref<UIProgress> progressBar;
    Ref<UICenteredRow> bossHPGrid;
    Ref<UICombatSide> playerLeft, playerRight;
    Ref<UIButton> buttonPause, buttonAutoCamera;

    void IGSP_Preload(const Passby&) override { commanderBarPlayer->Preload(); } // the armies already exist

protected:
    void Attach(CombatMgr& battle) override;
    void Fill(CombatMgr& battle) override;
    void Update() override;

private:
    void Ready();
    void Finished();
    void Pause();
    void ResumeAutoCamera();
    void Spend(const int& army);
    void ShowEnergy(float now, float most);
    void ShowProgress(float progress, float value);
    void ShowBosses();
    void ShowPlayers();
    void HideControls();
    bool m_isOver = false;
    int m_secondsShown = -1, m_energyCurrent = 0, m_valueShown = -1;
};

} // namespace kelmor
