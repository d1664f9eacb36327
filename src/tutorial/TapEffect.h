#pragma once

#include "engine/Object.h"

namespace kelmor::TutorialUtility
{

// Shows a finger that taps repeatedly at a position on the tutorial's overlay. Null without an overlay.
Ref<Object> CreateLoopTapEffect(Vec3 position);
void EndTapEffect(const Ref<Object>& effect);

} // namespace kelmor::TutorialUtility
