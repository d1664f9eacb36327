#include "player/GameDialogPlayerLevelUp.h"

#include "engine/Tween.h"
#include "platform/Sound.h"
#include "ui/UIUtility.h"

namespace kelmor
{

void GameDialogPlayerLevelUp::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::icon, &Self::labelLevelFrom, &Self::labelLevelTo, &Self::labelMaxHeroLevel,
               &Self::rewards>();
    type.Text<&Self::labelTitle>("PLAYER/LEVEL_UP_TITLE");
    type.Button<&Self::buttonClose>(&Self::Leave);
    type.Text<&Self::buttonClose>("PLAYER/LEVEL_UP_CLOSE");
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogPlayerLevelUp::Fill(const UIPlayerLevelUpInfo& info)
{
    UIUtility::SetImage(*icon, info.icon);
    labelLevelFrom->SetText(std::to_string(info.levelFrom));
    labelLevelTo->SetText(std::to_string(info.levelTo));
    labelLevelTo->GetObject().SetLocalScale(Vec3(1.8f));
    Tweens::Scale(labelLevelTo->GetObject(), Vec3(1), {.seconds = 0.5, .delay = 0.2, .ease = Ease::OutBack});
    labelMaxHeroLevel->SetText(Text("PLAYER/LEVEL_UP_HEROES", {std::to_string(info.maxHeroLevel)}));
    rewards->SetRoom({760, 200});
    rewards->centered = true;
    rewards.Show(info.rewards);
    PlayUISound("player_level_up");
}

} // namespace kelmor
