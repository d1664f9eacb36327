#pragma once

#include "engine/ui/UIPictures.h"

namespace kelmor
{

// The player on one side of a battle: portrait, frame and name.
class UICombatSide : public Component
{
    COMPONENT(UICombatSide)
    Ref<UILabel> labelName;
    Ref<UISprite> portrait, portraitFrame;
    // Hidden without a name.
    void Show(const std::string& name, const std::string& icon, const std::string& frame);
};

} // namespace kelmor
