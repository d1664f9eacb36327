#pragma once

#include "engine/ui/UIButton.h"

// Components that change the behaviour of the button on the same object. Add them in a template or with GetOrAdd.
namespace kelmor
{

// Ignores further taps for a short time after a tap.
class UIButtonCooldown : public Component
{
    COMPONENT(UIButtonCooldown)
    static constexpr float COOLDOWN_DEFAULT = 0.5f;
    float cooldown = 0; // seconds; 0: the default

protected:
    void Created() override;
    void Disabled() override;

private:
    void OnTargetButtonClicked();
    void OnCooldownTimeout();
};

// Repeats the press while the button is held. The release is then no further press.
class UIButtonPresser : public Component
{
    COMPONENT(UIButtonPresser)
    float timeToTrigger = 0.5f, triggerInterval = 0.05f; // seconds
    int triggerNumber = 1;                               // presses at a time
    bool IsRepeating() const { return m_hasRepeated; }
    // Ends the touch that holds the button: it presses no more, and its release is no press either.
    void Stop();

protected:
    void Disabled() override { Press(false); }

private:
    void Press(const bool& down);
    void SlipOff(const Ref<Object>&) { Press(false); }
    void TriggerBtnClick();
    bool m_hasRepeated = false;
};
// type.Part<&Self::btnMore>(RepeatsWhileHeld);
inline constexpr auto RepeatsWhileHeld = [](Component&, UIButton& button) { button.GetObject().GetOrAdd<UIButtonPresser>(); };

// Lets a key or controller button, chosen in the template, press this button while it could be tapped.
inline Message<> ControllerButtonDetection_{"ControllerButtonDetection"};
class UIButtonTirggerDetection : public Component
{
    COMPONENT(UIButtonTirggerDetection)

private:
    void Press();
};

// Plays a widget's sounds. Their names consist of `element` and the event, for example "tab_press".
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
