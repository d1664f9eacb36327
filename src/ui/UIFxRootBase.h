#pragma once

#include "engine/Object.h"

namespace kelmor
{

// Effects on a widget are drawn over everything: they hide while a dialog or a tip is open.
class UIFxRootBase : public Component
{
    COMPONENT(UIFxRootBase)
    Ref<Object> fxRoot;
    bool AutoPlayFx = true; // comes back by itself

protected:
    void Enabled() override;
    void Disabled() override;
    virtual void RevertFx();
    virtual void HideFx();

private:
    void Opened() { HideFx(); }
    void Closed();
};

} // namespace kelmor
