#pragma once

#include "battle/flow/CombatMgr.h"
#include "battle/report/ReportCrest.h"
#include "battle/report/ReportWidgets.h"
#include "ui/ProviderView.h"
#include "ui/UIReportLabelControl.h"
#include "ui/hud/UIPlayerInfoPanel.h"

namespace kelmor
{

// What all reports have in common: the result on its ribbon, the way on, and who did what.
class CombatReportScreen : public ProviderScreen<CombatMgr>
{
    COMPONENT(CombatReportScreen)
    Ref<UILabel> labelTitle;
    Ref<UIRays> rays;
    Ref<UIRibbon> ribbon;
    Ref<UIWidget> panel; // all that is told below it
    Ref<UICenteredRow> buttons;
    Ref<UIButton> buttonStats, buttonConfirm;

protected:
    void Disabled() override;
    // The first time for each report: what is heard, asked or celebrated comes once.
    bool IsFirstFill() { return !std::exchange(m_isShown, true); }
    void Announce(const Text& result, bool isVictory);
    virtual Process Confirm();
    virtual bool MayReplay() { return true; } // asked before he watches the battle or tells of it
    void TurnForward();
    bool HasStats() const; // somebody has fought, and the player has come so far
    bool m_lockTurnForward = false;

private:
    Process ShowStats();
    Process Share(UICombatReportStats stats);
    bool m_isShown = false;
};

// How it went, and what it brought. A victory is told step by step; a defeat shows how little was missing, and what helps.
class GameScreenCombatReport : public CombatReportScreen
{
    COMPONENT(GameScreenCombatReport)
    Ref<UIReportStars> stars;
    Ref<UIWidget> starRoot; // those of the chapter
    Ref<UISprite> iconStars, chestIcon;
    Ref<UIReportLabelControl> starNum, labelExp;
    Ref<UIPlayerInfoPanel> playerInfo;
    Ref<UIProgress> progressbar, maxProgressbar;
    Ref<UIWidget> picture; // of what was fought for
    Ref<UILabel> starCap, labelFacts, labelReward, labelEnemies, labelAdvice;
    Rows<UIReportEnemyItem> enemies;
    Rows<UIReportHeroItem> heroes;
    Ref<UIWidget> brought; // where the rewards lie
    Rows<UIBroughtItem> rewards;
    Ref<UIWidget> card, advice;
    Ref<UIButton> buttonHintAbility, buttonHintPromotion, buttonHintMore;
    Ref<UIButton> buttonRetry;
    Ref<UIAmount> labelRetryFoodCost;
    float playerLevelUpDelay = 4.5f; // seconds until more is told

protected:
    void Fill(CombatMgr& battle) override;

private:
    void ShowProgress();
    void ShowChapter();
    void ShowHeroes();
    void ShowDefeat();
    void ShowButtons(bool areShown);
    void Bring(const std::vector<Thing>& things, float delay);
    void PlaceRewards();

    Process Celebrate();
    Process ShowStars(int score, int history);
    Process ShowExperience(int star, int newStars);
    Process Fly(std::string icon, Vec3 from, Vec3 to);
    Process FlyStar(int star);
    bool HasNewTier() const; // of a dungeon
    Process TellOfNewTier();
    void TellOfPromotion(const PromotionReady& ready);

    void Retry();
    void AdviseAbility() { GoToHeroes("defeat_btn_hint_ability", true); }
    void AdvisePromotion() { GoToHeroes("defeat_btn_hint_promotion", false); }
    void AdviseMore();
    void GoToHeroes(const char* source, bool areAbilitiesMeant);
    std::vector<BroughtThing> m_brought;
};

} // namespace kelmor
