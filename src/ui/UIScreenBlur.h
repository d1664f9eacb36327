#pragma once

#include "engine/Object.h"

namespace kelmor
{

// As long as anything active carries this mark, the world behind the interface is a blurred still picture: drawn once, and its
// camera rests. Screens with the option `blur` have it, and dialogs whose record asks for it.
class UIScreenBlur : public Component
{
    PLAIN_COMPONENT(UIScreenBlur)
    static void Set(Object& object, bool blurs);
    static void SetAllowed(bool allowed); // by the quality settings
    static bool IsVisible();

protected:
    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override; // a world that has come in the meantime
};

} // namespace kelmor
