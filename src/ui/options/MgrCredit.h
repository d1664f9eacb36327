#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "ui/PromptDialogs.h"
#include "ui/Screens.h"

namespace kelmor
{

// Who made the game.
class MgrCredit : public Component, public IGameScreen
{
    COMPONENT(MgrCredit)
    Ref<UIButton> backBtn;
    Ref<UILabel> title;
    Ref<UITextPage> page;
    void SetPassbyObject(const Passby&) override;

private:
    void Close();
};

} // namespace kelmor
