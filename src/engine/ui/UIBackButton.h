#pragma once

#include "engine/Object.h"

namespace kelmor
{

// The device's back key taps what has become visible last: put it on every way back. Generated layouts do so for "close"
// and "back"; a dialog that wants to hear of the key itself carries one beside its own component.
class UIBackButton : public Component
{
    PLAIN_COMPONENT(UIBackButton)

    static UIBackButton* Last();
    // Asked first; false: the key does nothing. A tutorial may want to ask whether to leave it.
    static bool (*s_mayGoBack)(UIBackButton& button);

protected:
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    void Tap();
};

} // namespace kelmor
