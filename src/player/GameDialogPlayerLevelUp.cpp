#include "player/GameDialogPlayerLevelUp.h"

#include "assets/Effects.h"
#include "engine/Tween.h"
#include "platform/Sound.h"

namespace kelmor
{

void GameDialogPlayerLevelUp::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::icon, &Self::labelLevelFrom, &Self::labelLevelTo, &Self::labelTip, &Self::labelName,
               &Self::rewards>();
    type.Button<&Self::buttonClose>(&Self::Leave);
    type.Text<&Self::buttonClose>("PLAYER/LEVEL_UP_CLOSE");
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogPlayerLevelUp::Fill(const UIPlayerLevelUpInfo& info)
{
    icon->Show(info.icon);
    labelLevelFrom->SetText(std::to_string(info.levelFrom));
    labelLevelTo->SetText(std::to_string(info.levelTo));
    labelLevelTo->GetObject().SetLocalScale(Vec3(1.8f));
    Tweens::Scale(labelLevelTo->GetObject(), Vec3(1), {.seconds = 0.5, .delay = 0.2, .ease = Ease::OutBack});
    labelTitle->SetText(Text("NEW_LEVEL_TITLE", {std::to_string(info.levelTo)}));
    labelName->SetText(Text::Plain(info.name));
    labelTip->SetText(Text("PLAYER_LEVEL_UP_MAX_HERO_LEVEL_TIP", {std::to_string(info.maxHeroLevel)}));
    rewards->SetRoom({760, 200});
    rewards->centered = true;
    rewards.Show(info.rewards);
    PlayEffect("fx_ui_hero_ability_levelup", icon->GetObject());
    PlayUISound("player_new_level");
}

} // namespace kelmor
