#pragma once

#include "battle/report/CombatReport.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "ui/Dialog.h"
#include "ui/StarRating.h"
#include "ui/UICenteredRow.h"
#include "ui/UIReportLabelControl.h"
#include "ui/UIThingCell.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

// Lets an object pop up after `delay` seconds.
void PopIn(Object& object, double delay);

// A hero after the fight, with the progress to the next level. Fallen heroes are pale.
class UIReportHeroItem : public Component
{
    COMPONENT(UIReportHeroItem)
    Ref<UIStage> model;
    Ref<UIThingCell> troopIcon;
    Ref<UIProgress> expBar;
    Ref<StarRating> stars;
    Ref<UIReportLabelControl> labelExp;
    Ref<UILabel> labelLevel, labelTroopTacit;
    Ref<UISprite> iconTacit;
    float displayDelay = 2.5f; // seconds until the bar moves
    bool Show(const UICombatReportHeroInfo& hero);

private:
    void updateFloat(const float& value); // beyond 1: within the next level
    void ShowLevelUp();
    int m_level = 0;
    bool m_levelUped = false;
};

// An enemy and its remaining health.
class UIReportEnemyItem : public Component
{
    COMPONENT(UIReportEnemyItem)
    Ref<UIThingCell> portrait;
    Ref<UIProgress> hpBar;
    Ref<UISprite> iconDead;
    bool Show(const UIReportEnemyInfo& enemy);
};

// A reward of the battle. It drops into place after `delay` seconds, with a sound.
struct BroughtThing
{
    Thing thing;
    float delay = 0;
    std::string Key() const { return thing.Key(); }
};
class UIBroughtItem : public UIThingCell
{
    PLAIN_COMPONENT(UIBroughtItem)
    bool Show(const BroughtThing& brought);

protected:
    void Disabled() override;

private:
    void Land();
    std::string m_landed; // the reward that has already dropped, to animate it only once
};

// What one army did.
class UICombatReportStatsItem : public Component
{
    COMPONENT(UICombatReportStatsItem)
    Ref<UIThingCell> portrait;
    Ref<UIProgress> dealtBar, takenBar, healedBar;
    Ref<UILabel> labelDealt, labelTaken, labelHealed, labelEnergy, labelLevel;
    bool Show(const UICombatReportHeroStatsInfo& army);
};

// The statistics of both sides, with buttons to watch the fight again and to share it.
class GameDialogCombatReportStats : public Dialog<UICombatReportStats>
{
    COMPONENT(GameDialogCombatReportStats)
    Ref<UILabel> labelPlayer, labelOpponent, playerValue, opponentValue, spellValueLabel, battleId;
    Rows<UICombatReportStatsItem> playerHeroes, opponentHeros;
    Ref<UICenteredRow> buttons;
    Ref<UIButton> buttonReplay, btnShare, btnRevenge, buttonClose;

protected:
    void Fill(const UICombatReportStats& stats) override;

private:
    void Replay() { Do(StatsWish::Replay); }
    void Share() { Do(StatsWish::Share); }
    void Revenge() { Reply(StatsWish::Revenge); }
    void Do(StatsWish wish);
    void Leave() { Reply(StatsWish::None); }
};

} // namespace kelmor
