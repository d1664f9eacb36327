#include "tutorial/TapEffect.h"

#include "ui/TutorialOverlay.h"

namespace kelmor
{

Ref<Object> TutorialUtility::CreateLoopTapEffect(Vec3 position)
{
    Object* effect = TutorialOverlay::Current().CreateTapEffect();
    if (!effect) return {};
    effect->SetLocalPosition(position);
    return *effect;
}

void TutorialUtility::EndTapEffect(const Ref<Object>& effect)
{
    if (effect) effect->DestroyNow();
}

} // namespace kelmor
