#pragma once

#include "engine/Object.h"

namespace kelmor::TutorialUtility
{

// A finger that taps here again and again, a place on the tutorial's overlay. None while there is no overlay.
Ref<Object> CreateLoopTapEffect(Vec3 position);
void EndTapEffect(const Ref<Object>& effect);

} // namespace kelmor::TutorialUtility
