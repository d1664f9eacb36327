#include "collection/heroscreen/AbilityWindow.h"

namespace kelmor
{

void UIAbilityWindow::Describe(Type<Self>& type)
{
    type.Parts<&Self::uiTexture>();
    type.Button<&Self::buttonClose>(&Self::Vanish);
}

void UIAbilityWindow::Created()
{
    if (IAbilityPreview* stage = Stage()) On(stage->onFinished, &Self::Finished);
}

bool UIAbilityWindow::IsPlaying() const { return IsActive() && Stage() && Stage()->IsPlaying(); }

void UIAbilityWindow::Preview(const std::string& model, const std::string& awakeningType, const std::string& ability)
{
    IAbilityPreview* stage = Stage();
    if (!stage || IsPlaying()) return;
    Cancel(&Self::Vanish);
    GetObject().SetActive(true);
    stage->CreateHero(model, awakeningType, ability);
    stage->FireAbility();
}

void UIAbilityWindow::Vanish()
{
    Cancel(&Self::Vanish);
    GetObject().SetActive(false);
}

} // namespace kelmor
