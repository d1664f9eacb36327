#pragma once

#include "engine/ui/UIButton.h"

namespace kelmor
{

// The way back from the credits, whatever rolls over their screen.
class MgrCredit : public Component
{
    COMPONENT(MgrCredit)
    Ref<UIButton> backBtn;

private:
    void Close();
};

} // namespace kelmor
