#pragma once

#include "battle/flow/CombatMgr.h"
#include "battle/report/ReportCrest.h"
#include "battle/report/ReportWidgets.h"
#include "net/Pending.h"
#include "ui/ProviderView.h"

namespace kelmor
{

// The common parts of all reports: the ribbon with the result, the buttons and the statistics.
class CombatReportScreen : public ProviderScreen<CombatMgr>
{
    COMPONENT(CombatReportScreen)
    Ref<UILabel> labelTitle;
    Ref<UIRays> rays;
    Ref<UIRibbon> ribbon;
    Ref<UIWidget> panel; // the content below the ribbon
    Ref<UICenteredRow> buttons;
    Ref<UIButton> buttonStats, buttonConfirm;
    Ref<UIWidget> advice; // after a defeat: ways to become stronger
    Ref<UIButton> buttonHintAbility, buttonHintPromotion, buttonHintMore;

protected:
    void Disabled() override;
    // True once for each report: sounds, questions and celebrations aren't repeated.
    bool IsFirstFill() { return !std::exchange(m_isShown, true); }
    void Announce(const Text& result, bool isVictory);
    virtual Process Confirm();
    virtual bool MustChoose() const { return false; } // a reward, before the battle may be watched again
    virtual void BeforeReplay() {}
    virtual Process TellFirst() { co_return; } // what a player who leaves early still has to see
    void TurnForward();
    bool HasStats() const; // there was a fight
    static bool AreStatsUnlocked();
    bool m_lockTurnForward = false;
    Pending m_leaving; // busy while the player reads the statistics or is about to leave: other messages wait

private:
    Process ShowStats();
    void AdviseAbility() { GoToHeroes("defeat_btn_hint_ability", true); }
    void AdvisePromotion() { GoToHeroes("defeat_btn_hint_promotion", false); }
    void AdviseMore();
    void GoToHeroes(const char* source, bool areAbilitiesMeant);
    bool m_isShown = false;
};

} // namespace kelmor
