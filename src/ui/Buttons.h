#pragma once

// Not used yet: components that layouts can add to buttons.

#include "engine/ui/UIButton.h"

// What layouts put on buttons, beside what their screen does with the press.
namespace kelmor
{

// Moves a slider by one step: the nearest one above, unless the layout names another.
class ButtonSliderChange : public Component
{
    COMPONENT(ButtonSliderChange)
    static constexpr int DEFAULT_NUMBER_OF_STEPS = 9;
    Ref<UISlider> slider;
    bool increment = true;

private:
    void Click();
};

// Shines when it is pressed.
class GameButtonFx : public Component
{
    COMPONENT(GameButtonFx)
    std::string effectName = "fx_ui_buttonpress01";

private:
    void Click();
};

// Hands the press on as another message: to its target, else to whatever lies above.
class ButtonRedirector : public Component
{
    COMPONENT(ButtonRedirector)
    Ref<Object> target;
    std::string message = "OnClick";

private:
    void Click();
};

} // namespace kelmor
