#pragma once

#include "battle/flow/CombatMgr.h"
#include "battle/report/ReportWidgets.h"
#include "ui/ProviderView.h"
#include "ui/StarRating.h"
#include "ui/UIReportLabelControl.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// What all reports have in common: the way on, and who did what.
class CombatReportScreen : public ProviderScreen<CombatMgr>
{
    COMPONENT(CombatReportScreen)
    Ref<UILabel> labelTitle;
    Ref<UIButton> buttonStats, buttonConfirm;

protected:
    void Disabled() override;
    bool IsFirstFill() { return !std::exchange(m_isShown, true); } // sounds and the like come once for each report
    virtual Process Confirm();
    virtual bool MayReplay() { return true; } // asked when the player wants to: the report isn't seen again
    void TurnForward();
    bool m_lockTurnForward = false;

private:
    Process ShowStats();
    bool m_isShown = false;
};

// How it went, and what it brought. A victory is told step by step.
class GameScreenCombatReport : public CombatReportScreen
{
    COMPONENT(GameScreenCombatReport)
    Ref<UILabel> labelFacts, labelReward, labelAdvice, starCap;
    Ref<UISprite> iconStars;
    Ref<UIReportLabelControl> starNum; // of the chapter
    Ref<UIProgress> progressbar;
    Rows<UIReportHeroItem> heroes;
    Rows<UIThingCell> rewards;
    Ref<StarRating> stars;
    Ref<UIButton> buttonRetry;
    float playerLevelUpDelay = 4.5f; // seconds until more is told

protected:
    void Fill(CombatMgr& battle) override;

private:
    void Retry();
    void ShowButtons(bool areShown);
    Process Celebrate();
    Process ShowStars(int score, int history);
    Process FlyStar(int star);
};

} // namespace kelmor
