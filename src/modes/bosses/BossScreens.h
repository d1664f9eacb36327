#pragma once

#include "battle/team/GameScreenCombatSetup.h"
#include "modes/bosses/TimedBoss.h"

namespace kelmor
{

// He and what is left of him. Once he has fallen, or his time is up, the screen goes with him.
class GameScreenBattleWorldBossSetup : public GameScreenCombatSetupBase
{
    COMPONENT(GameScreenBattleWorldBossSetup)
    Ref<UILabel> labelProgress;

protected:
    void Attach(IBattleBaseSetupInfoProvider& place) override;
    void Fill(IBattleBaseSetupInfoProvider& place) override;
};

} // namespace kelmor
