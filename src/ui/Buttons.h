#pragma once

// Components that layouts can add to buttons and other widgets. ButtonSliderChange and GameButtonFx aren't used yet.

#include "engine/ui/UIButton.h"

// Each adds an effect to a press, besides the screen's own handler.
namespace kelmor
{

// Moves a slider by one step: `slider`, or the nearest one above.
class ButtonSliderChange : public Component
{
    COMPONENT(ButtonSliderChange)
    static constexpr int DEFAULT_NUMBER_OF_STEPS = 9;
    Ref<UISlider> slider;
    bool increment = true;

private:
    void Click();
};

// Plays an effect when pressed.
class GameButtonFx : public Component
{
    COMPONENT(GameButtonFx)
    std::string effectName = "fx_ui_buttonpress01";

private:
    void Click();
};

// Sends another message when pressed: to `target`, or upwards if there is none.
class ButtonRedirector : public Component
{
    COMPONENT(ButtonRedirector)
    Ref<Object> target;
    std::string message = "OnClick";

protected:
    void Created() override;

private:
    void Click();
};

} // namespace kelmor
