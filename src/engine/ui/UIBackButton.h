#pragma once

#include "engine/Object.h"

namespace kelmor
{

// The device's back key taps what has become visible last: put it on every way back. Generated layouts do so for "close"
// and "back", and the button that calls a screen's Back() has one anyway.
class UIBackButton : public Component
{
    PLAIN_COMPONENT(UIBackButton)

    static UIBackButton* Last();
    // What covers all else: only a way back within it counts. Null: any.
    static Object* (*s_front)();
    // Asked first; false: the key does nothing. A tutorial may want to ask whether to leave it.
    static bool (*s_mayGoBack)(UIBackButton& button);

protected:
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    virtual void Tap();
};

} // namespace kelmor
