#pragma once

#include "battle/team/GameScreenCombatSetup.h"
#include "ui/StarRating.h"

namespace kelmor
{

// A node of the campaign, with the stars that the player has won there, and the way to sweep it.
class GameScreenBattlePveSetup : public GameScreenCombatSetupBase
{
    COMPONENT(GameScreenBattlePveSetup)
    Ref<StarRating> stars;
    Ref<UILabel> labelWhere; // chapter and difficulty
    Ref<UIButton> btnRaid;
    Ref<UIAmount> labelChallengeTicketCost;

protected:
    void Attach(IBattleBaseSetupInfoProvider& place) override;
    void Fill(IBattleBaseSetupInfoProvider& place) override;

private:
    void Raid();
};

} // namespace kelmor
