#pragma once

#include "battle/report/CombatReportScreen.h"
#include "ui/UIReportLabelControl.h"
#include "ui/hud/UIPlayerInfoPanel.h"

namespace kelmor
{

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
    Ref<UIAmount> labelRetryFoodCost, labelRetryTicket;
    float playerLevelUpDelay = 4.5f;  // seconds before the chest of a first victory, or the messages
    float playerLevelUpDelay2 = 2.5f; // seconds between that chest and the messages

protected:
    void Fill(CombatMgr& battle) override;
    Process TellFirst() override { return TellOfLevel(); }

private:
    void ShowProgress();
    void ShowChapter();
    void ShowHeroes();
    void ShowDefeat();
    void ShowButtons(bool areShown);
    void Bring(const std::vector<Thing>& things, float delay);
    void PlaceRewards();

    auto Undisturbed() const;
    Process Celebrate();
    Process TellOfLevel();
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
    Process Again();
    void Retry();
    std::vector<BroughtThing> m_brought;
    bool m_isLevelTold = false;
};

} // namespace kelmor
