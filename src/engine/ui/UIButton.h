#pragma once

#include "engine/Words.h"
#include "engine/ui/UITouch.h"

namespace kelmor
{

// The purpose of a button, which determines its look.
enum class ButtonRole
{
    Usual,
    Main,   // the main action of a screen or dialog
    Chosen, // what is shown now, of several
    Quiet,  // closes or cancels
    Danger
};

// A button. It shows its own text and sprite, and any widgets on it.
class UIButton : public UIWidget
{
    COMPONENT(UIButton)
    UIButton();

    using Clicks = std::vector<Callback<>>;

    // Methods are called in the order in which they were added. Adding the same method of the same object again has no effect.
    template <class Owner, class Result>
    void OnPressed(Owner& owner, Result (Owner::*method)())
    {
        AddClick({owner, Method<>(method)});
    }
    void AddClick(const Callback<>& click);
    // The tutorial removes the list temporarily.
    const Clicks& ClickList() const { return m_clicks; }
    Clicks TakeClicks() { return std::exchange(m_clicks, {}); }
    void SetClicks(Clicks clicks) { m_clicks = std::move(clicks); }

    // For descriptions: type.Button<&Self::buttonFight>(&Self::Fight, "EditTeamConfirm").
    template <class Owner, class Base, class Result>
    void Bind(Owner& owner, Result (Base::*method)(), const char* name)
    {
        OnPressed(owner, static_cast<Result (Owner::*)()>(method)); // the method may be in a base class that isn't a component
        if (*name) SetName(name);
        if constexpr (requires { requires std::is_same_v<typename Base::WayBack, Base>; }) TakeBackKey();
    }
    void TakeBackKey(); // lets the device's back key press this button
    template <class Owner, std::invocable Function>
    void Bind(Owner& owner, Function function, const char* name)
    {
        AddClick({owner, Method<>(function)});
        if (*name) SetName(name);
    }

    // The name that the tutorial uses to highlight, await or block the button. Without a name, the button can't be blocked.
    const std::string& Name() const { return m_name; }
    void SetName(std::string name);

    // Whether it reacts to taps. If not, it is also painted grey. PaintDisabled changes only the look: a grey button may still
    // react.
    bool IsClickable() const { return m_clickable; }
    void SetClickable(bool clickable);
    bool IsPaintedDisabled() const { return m_paintedDisabled; }
    void PaintDisabled(bool disabled);

    const std::string& GetText() const { return m_text; }
    void SetText(std::string text);
    void SetText(const std::same_as<Text> auto& words) { Say(words); }
    void SetSprite(std::string name); // empty: the theme's default
    ButtonRole Role() const { return m_role; }
    void SetRole(ButtonRole role) { SetRole(role, true); }
    // For generated layouts, which guess the role from names. A role set by the screen takes precedence.
    void GuessRole(ButtonRole role) { SetRole(role, false); }

    // The button whose click is being handled, or null.
    static UIButton* Current();

    // Controls named buttons. Called before a button takes effect; if it returns false, nothing happens. Also notified when a
    // button with a name is set up.
    struct Gate
    {
        bool (*mayPress)(const std::string& name) = nullptr;
        void (*named)(UIButton& button) = nullptr;
        void (*pressed)(const UIButton& button) = nullptr; // called for an allowed click, before its methods
    };
    static Gate s_gate;

protected:
    void FieldsSet() override;
    void Click();
    void Pressed(bool down);
    virtual void Tapped() {} // called for an allowed click, before the click list

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 10; }
    void SetRole(ButtonRole role, bool isSaid);
    void Say(const Text& words);
    void LanguageChanged();
    Text m_words; // kept to update the text when the language changes

    Clicks m_clicks;
    std::string m_name, m_text, m_sprite;
    ButtonRole m_role = ButtonRole::Usual;
    bool m_roleIsSaid = false;
    bool m_clickable = true;
    bool m_paintedDisabled = false;
    bool m_isDown = false;
};

// A switch. Set notifies the listeners. To display a stored value, use SetSilently.
class UIToggle : public UIButton
{
    COMPONENT(UIToggle)

    bool IsOn() const { return m_on; }
    void Set(bool on);
    void SetSilently(bool on);
    Event<bool> onChanged; // a handler may reset the toggle

    // At most one toggle of a group is on. Tapping it doesn't turn it off. 0: no group.
    int Group() const { return m_group; }
    void SetGroup(int group) { m_group = group; }

    static UIToggle* Current(); // the toggle whose change is being handled

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void Tapped() override;
    void Draw(Canvas& canvas, const Rect& area) const override;
    bool m_on = false;
    int m_group = 0;
};

// A bar that is filled from 0 to 1. If it can be touched, it has a thumb to drag.
class UISlider : public UIWidget
{
    COMPONENT(UISlider)
    UISlider();

    float Value() const { return m_value; }
    void Set(float value);
    void SetSilently(float value);
    int Steps() const { return m_steps; } // number of possible values; below 2: no restriction
    void SetSteps(int steps) { m_steps = steps; }
    Event<float> onChanged;
    Event<> onDragEnd;

protected:
    void Draw(Canvas& canvas, const Rect& area) const override;

private:
    void Press(bool down);
    void Drag();
    void DragEnded() { onDragEnd(); }
    void FollowFinger();
    float m_value = 0;
    int m_steps = 0;
};

// A progress bar: a slider that can't be moved by the player.
class UIProgress : public UISlider
{
    PLAIN_COMPONENT(UIProgress)
    UIProgress() { SetTouchable(false); }
    void SetColors(const Color& hollow, const Color& fill, const Color& tip); // replaces the theme's colours

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    std::vector<Color> m_colors;
};

} // namespace kelmor
