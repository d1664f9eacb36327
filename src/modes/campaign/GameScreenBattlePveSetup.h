#pragma once

#include "battle/team/GameScreenCombatSetup.h"
#include "ui/StarRating.h"

namespace kelmor
{

// The set-up screen of a campaign node: also shows the stars that the player has won there, and a button to sweep it.
class GameScreenBattlePveSetup : public GameScreenCombatSetupBase
{
    COMPONENT(GameScreenBattlePveSetup)
    Ref<StarRating> stars;
    Ref<UILabel> labelWhere; // chapter and difficulty
    Ref<UIButton> btnRaid, btnAddTicket;
    Ref<UIAmount> labelChallengeTicketCost;

protected:
    void Attach(IBattleBaseSetupInfoProvider& place) override;
    void Fill(IBattleBaseSetupInfoProvider& place) override;

private:
    void Raid();
};

} // namespace kelmor
