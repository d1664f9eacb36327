#include "modes/bosses/BossScreens.h"

namespace kelmor
{

void GameScreenBattleWorldBossSetup::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelProgress, &Self::updatingRoot>();
    type.Text<&Self::updatingRoot>("PLAYER/UPDATING");
}

void GameScreenBattleWorldBossSetup::Attach(IBattleBaseSetupInfoProvider& place)
{
    GameScreenCombatSetupBase::Attach(place);
    TimedBoss& boss = dynamic_cast<TimedBossSetup&>(place).boss;
    Follow(boss.onUpdate, &Self::Changed);
    Await(boss.AskRecord());
    KeepAsking(&Self::AskAgain);
}

void GameScreenBattleWorldBossSetup::AskAgain()
{
    if (IBattleBaseSetupInfoProvider* place = GetProvider()) dynamic_cast<TimedBossSetup&>(*place).boss.AskRecord();
}

void GameScreenBattleWorldBossSetup::Fill(IBattleBaseSetupInfoProvider& place)
{
    const TimedBoss& boss = dynamic_cast<TimedBossSetup&>(place).boss;
    if (!boss.Who()) return static_cast<void>(place.Back());
    GameScreenCombatSetupBase::Fill(place);
    if (updatingRoot->GetObject().IsActiveSelf()) battleProgress->GetObject().SetActive(false);
    const float left = std::max(boss.Health().value_or(0), 1.0f); // a living boss never has 0%
    labelProgress->SetText(Text("WORLDBOSS/LEFT", {fmt::format("{:.0f}", left)}));
}

void GameScreenBattleWorldBossSetup::Mask(bool isWaiting)
{
    updatingRoot->GetObject().SetActive(isWaiting);
    btnEnterBattle->SetClickable(!isWaiting);
}

} // namespace kelmor
