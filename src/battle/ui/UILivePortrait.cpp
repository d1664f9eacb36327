#include "battle/ui/UILivePortrait.h"

#include "assets/AnimatorProxy.h"
#include "engine/ui/UITweens.h"

namespace kelmor
{
namespace
{
constexpr double kFade = 0.25;
constexpr char kFading[] = "Fade";
const Name kAbility{"Ability01"};
} // namespace

void UILivePortrait::Enter(const std::string& model, const std::string& awakeningType, float turned)
{
    SetAlpha(0);
    Show({.name = model, .as = LoadType::Icon, .awakeningType = awakeningType, .turned = turned});
    GetObject().SetActive(true);
    if (Model()) Arrived();
}

void UILivePortrait::Arrived()
{
    AnimatorProxy(*Model()).SetTrigger(kAbility);
    FadeIn();
}

void UILivePortrait::FadeIn() { Tweens::Fade(GetObject(), 1, {.seconds = kFade, .name = kFading}); }

void UILivePortrait::Leave()
{
    if (!Model()) return Left();
    Tweens::Fade(GetObject(), 0, {.seconds = kFade, .name = kFading}).OnEnd(*this, &Self::Left);
}

} // namespace kelmor
