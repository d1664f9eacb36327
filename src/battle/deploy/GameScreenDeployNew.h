#pragma once

#include "battle/deploy/DeployHeroInfoPanel.h"
#include "battle/ui/CombatChoices.h"
#include "ui/UIThingCell.h"
#include "ui/UITimeLeft.h"

namespace kelmor
{

// The screen before a fight: its price, the player's armies, and the button that starts it.
class GameScreenDeployNew : public CombatChoicesScreen
{
    COMPONENT(GameScreenDeployNew)
    Ref<UIButton> buttonStart, buttonBack;
    Ref<UILabel> enemyPower, hint;
    Ref<UIAmount> costValue, ticketValue;
    Ref<UITimeLeft> labelTime; // until the mode's time to place them is over
    Ref<UIDeployHeroInfoPanel> playerHeroInfo, OpponentHeroInfo;
    Rows<UICombatDeployHeroItem> playerArmy;

protected:
    void Created() override;
    void Attach(CombatMgr& battle) override;
    void Fill(CombatMgr& battle) override;
    void Update() override;
    virtual void Start();
    virtual void GoBack();
    virtual void TimeIsUp();
    virtual Text WhyGone() const; // why the fight or the defence wouldn't count any more; empty: it would

private:
    void CheckPlan();
    void ShowPrice();
    void HandleArmySelected(Army* army);
    void OnPlayerPanelHeroSelected(const int& army);
    void ShowArmies();
    void ShowSelected();
    bool m_isHeld = false, m_isTaught = false, m_coversChat = false;
    double m_nextCheck = 0; // in real seconds
};

// The same for a defence: its team can be chosen and tried out here, and "start" saves it.
class GameScreenDefendDeploy : public GameScreenDeployNew
{
    COMPONENT(GameScreenDefendDeploy)
    Ref<UIButton> buttonEditTeam, buttonTest;

protected:
    void Fill(CombatMgr& battle) override;
    void Start() override;
    void GoBack() override;
    void TimeIsUp() override;
    Text WhyGone() const override;
    void AppPaused() override;

private:
    bool MustSave() const; // what stands on the field isn't saved yet, but could be
    void EditTeam();
    void TestDefenderBattle();
    Process Save(bool isLast); // isLast: the time is over, so the field closes even if the server refuses
    Process TryOut();
    Process AskToLeave();
};

} // namespace kelmor
