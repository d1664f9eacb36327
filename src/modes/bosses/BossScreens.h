#pragma once

#include "battle/team/GameScreenCombatSetup.h"
#include "modes/bosses/TimedBoss.h"

namespace kelmor
{

// The boss and its remaining health. The screen closes when the boss has fallen or its time is up.
class GameScreenBattleWorldBossSetup : public GameScreenCombatSetupBase
{
    COMPONENT(GameScreenBattleWorldBossSetup)
    Ref<UILabel> labelProgress, updatingRoot;

protected:
    void Attach(IBattleBaseSetupInfoProvider& place) override;
    void Fill(IBattleBaseSetupInfoProvider& place) override;
    void Mask(bool isWaiting) override;

private:
    void AskAgain();
};

} // namespace kelmor
