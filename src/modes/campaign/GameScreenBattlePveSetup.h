#pragma once

#include "battle/team/GameScreenCombatSetup.h"
#include "ui/StarRating.h"

namespace kelmor
{

// A node of the campaign, with the stars that the player has won there.
class GameScreenBattlePveSetup : public GameScreenCombatSetupBase
{
    COMPONENT(GameScreenBattlePveSetup)
    Ref<StarRating> stars;

protected:
    void Fill(IBattleBaseSetupInfoProvider& place) override;
};

} // namespace kelmor
