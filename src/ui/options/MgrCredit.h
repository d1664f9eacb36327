#pragma once

#include "engine/ui/UIButton.h"

namespace kelmor
{

// Leaves the credits with a tap or the back key.
class MgrCredit : public Component
{
    COMPONENT(MgrCredit)
    Ref<UIButton> backBtn;

private:
    void Close();
};

} // namespace kelmor
