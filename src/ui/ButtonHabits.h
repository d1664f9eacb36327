#pragma once

#include "engine/ui/UIButton.h"

// Habits that buttons may have; each is a component beside the button, in a layout or by GetOrAdd.
namespace kelmor
{

// After a tap the button rests for a moment: the second of two quick taps does nothing.
class UIButtonCooldown : public Component
{
    COMPONENT(UIButtonCooldown)
    static constexpr float COOLDOWN_DEFAULT = 0.5f;
    float cooldown = 0; // seconds; 0: the usual ones

protected:
    void Created() override;
    void Disabled() override;

private:
    void OnTargetButtonClicked();
    void OnCooldownTimeout();
};

// Held down, the button presses itself again and again.
class UIButtonPresser : public Component
{
    COMPONENT(UIButtonPresser)
    float timeToTrigger = 0.5f, triggerInterval = 0.05f; // seconds
    int triggerNumber = 1;                               // presses at a time

protected:
    void Disabled() override { Press(false); }

private:
    void Press(const bool& down);
    void TriggerBtnClick();
};

// A key or a controller, bound in the layout, presses what a finger could press.
inline Message<> ControllerButtonDetection_{"ControllerButtonDetection"};
class UIButtonTirggerDetection : public Component
{
    COMPONENT(UIButtonTirggerDetection)

private:
    void Press();
};

// Sounds of a widget, named after what happens to it: "default_click", "tab_press".
class GameUIPlaySound : public Component
{
    COMPONENT(GameUIPlaySound)
    std::string element; // empty: "default"

protected:
    void Enabled() override { Play("enable"); }
    void Disabled() override { Play("disable"); }

private:
    void Press(const bool& down);
    void Click() { Play("click"); }
    void Play(const char* event) const;
};

} // namespace kelmor
