#pragma once

#include "battle/flow/CombatMgr.h"
#include "battle/report/ReportCrest.h"
#include "battle/report/ReportWidgets.h"
#include "ui/ProviderView.h"
#include "ui/UIReportLabelControl.h"
#include "ui/hud/UIPlayerInfoPanel.h"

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
    virtual bool MustChoose() const { return false; } // before the battle may be watched again or shared
    virtual void BeforeReplay() {}
    void TurnForward();
    bool HasStats() const; // there was a fight
    static bool AreStatsUnlocked();
    bool m_lockTurnForward = false;

private:
    Process IgnoreTaps();
    Process ShowStats();
    void AdviseAbility() { GoToHeroes("defeat_btn_hint_ability", true); }
    void AdvisePromotion() { GoToHeroes("defeat_btn_hint_promotion", false); }
    void AdviseMore();
    void GoToHeroes(const char* source, bool areAbilitiesMeant);
    bool m_isShown = false;
};

// The result and the rewards. A victory is shown step by step; a defeat shows the remaining enemies and ways to become
// stronger.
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
    Ref<UILabel> starCap, labelLost, labelFacts, labelReward, labelEnemies, labelAdvice;
    Rows<UIReportEnemyItem> enemies;
    Rows<UIReportHeroItem> heroes;
    Ref<UIWidget> brought; // the rewards
    Rows<UIBroughtItem> rewards;
    Ref<UIWidget> card;
    Ref<UIButton> buttonRetry;
    Ref<UIAmount> labelRetryFoodCost;
    float playerLevelUpDelay = 4.5f;  // seconds before the chest of a first victory, or the messages
    float playerLevelUpDelay2 = 2.5f; // seconds between that chest and the messages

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
    Process ShowStars(int score, int history, bool withExperience);
    Process ShowExperience(int score, int history); // the experience of all stars
    void GiveExperience(int star, int score, int history);
    Process AddExperience(int star, int newStars);
    Process Fly(std::string icon, Vec3 from, Vec3 to);
    Process FlyStar(int star);
    bool HasNewTier() const; // of a dungeon
    Text NewTier() const;
    void TellOfPromotion(const PromotionReady& ready);

    bool RepeatsTeam() const; // otherwise the player can change the team first
    void Retry();
    std::vector<BroughtThing> m_brought;
};

} // namespace kelmor
