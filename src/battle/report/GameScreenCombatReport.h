#pragma once

#include "battle/flow/CombatMgr.h"
#include "battle/report/ReportWidgets.h"
#include "ui/ProviderView.h"
#include "ui/StarRating.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// How it went, and what it brought.
class GameScreenCombatReport : public ProviderScreen<CombatMgr>
{
    COMPONENT(GameScreenCombatReport)
    Ref<UILabel> labelTitle, labelAdvice;
    Rows<UIReportHeroItem> heroes;
    Rows<UIThingCell> rewards;
    Ref<StarRating> stars;
    Ref<UIButton> buttonStats, buttonConfirm, buttonRetry;

protected:
    void Fill(CombatMgr& battle) override;
    void Disabled() override;

private:
    void Confirm();
    void Retry();
    Process ShowStats();
    Process ShowStars(int count);
    bool m_isShown = false, m_lockTurnForward = false; // once for each report
};

} // namespace kelmor
