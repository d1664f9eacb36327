#include "battle/report/GameScreenCombatReport.h"

#include "engine/Localisation.h"
#include "player/Stars.h"
#include "ui/Things.h"

namespace kelmor
{
using namespace proto;

void GameScreenCombatReport::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::stars, &Self::rewards>();
    type.Button<&Self::buttonConfirm>(&Self::Confirm, "ReportConfirm");
    type.Text<&Self::buttonConfirm>("COMBAT/CONTINUE");
}

void GameScreenCombatReport::Fill(CombatMgr& battle)
{
    const MsgCombatEndRsp& result = battle.Result();
    const bool isWon = result.result == CombatResult_Victory;
    labelTitle->SetText(Localisation::Get(isWon ? "COMBAT/VICTORY" : "COMBAT/DEFEAT"));
    stars->most = 3;
    stars->SetStars(isWon ? StarsOf(result.score) : 0);
    std::vector<GameThingInfo> brought = result.rewards;
    for (const auto* more : {&result.rewardsFirstConquering, &result.rewardsFullStar})
        brought.insert(brought.end(), more->begin(), more->end());
    rewards.Show(ThingsOf(brought));
    buttonConfirm->SetRole(ButtonRole::Main);
}

void GameScreenCombatReport::Confirm()
{
    if (CombatMgr* battle = GetProvider()) battle->Leave();
}

} // namespace kelmor
