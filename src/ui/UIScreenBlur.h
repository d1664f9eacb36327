#pragma once

#include "engine/Object.h"

namespace kelmor
{

// While an active object has this component, the world behind the UI is shown as a blurred still picture and its camera is
// switched off. Used by screens with the option `blur` and by some dialogs.
class UIScreenBlur : public Component
{
    PLAIN_COMPONENT(UIScreenBlur)
    static void Set(Object& object, bool blurs);
    static void SetAllowed(bool allowed); // set by the graphics quality
    static bool IsVisible();

protected:
    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override; // for a world that has been loaded meanwhile

private:
    void Renew(); // takes a new picture in the window's present size
};

} // namespace kelmor
