#pragma once

#include "battle/report/CombatReport.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "ui/Dialog.h"
#include "ui/UICenteredRow.h"
#include "ui/UIThingCell.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

// Comes into view with a little leap, after so many seconds.
void PopIn(Object& object, double delay);

// A hero after the fight: how far he is on his way to the next level. The fallen are pale.
class UIReportHeroItem : public Component
{
    COMPONENT(UIReportHeroItem)
    Ref<UIStage> model;
    Ref<UIThingCell> troopIcon;
    Ref<UIProgress> expBar;
    Ref<UILabel> labelExp, labelTroopTacit;
    Ref<UISprite> iconTacit;
    float displayDelay = 2.5f; // seconds until the bar moves
    bool Show(const UICombatReportHeroInfo& hero);

private:
    void updateFloat(const float& value); // beyond 1: within the next level
    void ShowLevelUp();
    int m_level = 0;
    bool m_levelUped = false;
};

// An enemy, and how much of him is left.
class UIReportEnemyItem : public Component
{
    COMPONENT(UIReportEnemyItem)
    Ref<UIThingCell> portrait;
    Ref<UIProgress> hpBar;
    Ref<UISprite> iconDead;
    bool Show(const UIReportEnemyInfo& enemy);
};

// Something that the battle has brought. It lands after so many seconds, and can be heard.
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
    std::string m_landed; // what lies there; it comes once
};

// What one army did.
class UICombatReportStatsItem : public Component
{
    COMPONENT(UICombatReportStatsItem)
    Ref<UIThingCell> portrait;
    Ref<UIProgress> dealtBar, takenBar, healedBar;
    Ref<UILabel> labelDealt, labelTaken, labelHealed, labelEnergy;
    bool Show(const UICombatReportHeroStatsInfo& army);
};

// Both sides beside each other, and what can be done with it: to watch the fight again, or to tell others of it.
class GameDialogCombatReportStats : public Dialog<UICombatReportStats>
{
    COMPONENT(GameDialogCombatReportStats)
    Ref<UILabel> labelPlayer, labelOpponent, playerValue, opponentValue, spellValueLabel, battleId;
    Rows<UICombatReportStatsItem> playerHeroes, opponentHeros;
    Ref<UICenteredRow> buttons;
    Ref<UIButton> buttonReplay, btnShare, buttonClose;

protected:
    void Fill(const UICombatReportStats& stats) override;

private:
    void Replay() { Reply(StatsWish::Replay); }
    void Share() { Reply(StatsWish::Share); }
    void Leave() { Reply(StatsWish::None); }
};

} // namespace kelmor
