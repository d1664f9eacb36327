#pragma once

#include "battle/report/CombatReport.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "ui/Dialog.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// A hero after the fight: how far he is on his way to the next level. The fallen are pale.
class UIReportHeroItem : public Component
{
    COMPONENT(UIReportHeroItem)
    Ref<UIThingCell> portrait;
    Ref<UIProgress> expBar;
    Ref<UILabel> labelExp;
    float displayDelay = 2.5f; // seconds until the bar moves
    bool Show(const UICombatReportHeroInfo& hero);

private:
    void updateFloat(const float& value); // beyond 1: within the next level
    void ShowLevelUp();
    int m_level = 0;
    bool m_levelUped = false;
};

// What one army did.
class UICombatReportStatsItem : public Component
{
    COMPONENT(UICombatReportStatsItem)
    Ref<UIThingCell> portrait;
    Ref<UIProgress> dealtBar, takenBar, healedBar;
    Ref<UILabel> labelDealt, labelTaken, labelHealed;
    bool Show(const UICombatReportHeroStatsInfo& army);
};

// Both sides beside each other. Answers whether the player wants to see the fight again.
class GameDialogCombatReportStats : public Dialog<UICombatReportStats>
{
    COMPONENT(GameDialogCombatReportStats)
    Ref<UILabel> labelPlayer, labelOpponent, playerValue, opponentValue, spellValueLabel, battleId;
    Rows<UICombatReportStatsItem> playerHeroes, opponentHeros;
    Ref<UIButton> buttonReplay, buttonClose;

protected:
    void Fill(const UICombatReportStats& stats) override;

private:
    void Replay() { Reply(true); }
    void Leave() { Reply(false); }
};

} // namespace kelmor
