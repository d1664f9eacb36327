#pragma once

#include "engine/Event.h"
#include "engine/Object.h"

namespace kelmor
{

// Lets the device's back key press this button. Add it to every button that closes something. The key presses the one that
// became visible last. Generated layouts add it to "close" and "back", and buttons that call a screen's Back() always have it.
class UIBackButton : public Component
{
    PLAIN_COMPONENT(UIBackButton)

    Event<> onBack; // for something that isn't a button, such as a menu that opens on a screen
    static UIBackButton* Last();
    // Returns the object that covers everything else, or null. If there is one, only buttons in it are considered.
    static Object* (*s_front)();
    // Called before the key takes effect; if it returns false, the key does nothing. For example, the tutorial asks whether the
    // player wants to leave.
    static bool (*s_mayGoBack)(UIBackButton& button);

protected:
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    virtual void Tap();
};

} // namespace kelmor
