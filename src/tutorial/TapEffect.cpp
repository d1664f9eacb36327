#include "tutorial/TapEffect.h"

#include "engine/ui/UIEffects.h"
#include "ui/TutorialOverlay.h"

namespace kelmor
{

Ref<Object> TutorialUtility::CreateLoopTapEffect(Vec3 position)
{
    Object* effect = TutorialOverlay::Current().CreateTapEffect();
    if (!effect) return {};
    effect->SetLocalPosition(position);
    auto& pictures = effect->GetOrAdd<UISpriteAnimation>();
    pictures.SetEnabled(true);
    pictures.loops = true;
    pictures.Play();
    return *effect;
}

void TutorialUtility::EndTapEffect(const Ref<Object>& effect)
{
    if (effect) effect->DestroyNow();
}

} // namespace kelmor
