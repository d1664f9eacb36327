#pragma once

#include "engine/ui/UIButton.h"
#include "ui/Screens.h"

namespace kelmor
{

// Who made the game.
class MgrCredit : public Component, public IGameScreen
{
    COMPONENT(MgrCredit)
    Ref<UIButton> backBtn;

private:
    void Close();
};

} // namespace kelmor
