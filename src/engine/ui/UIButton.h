#pragma once

#include "engine/Words.h"
#include "engine/ui/UITouch.h"

namespace kelmor
{

// What a button is for, and so how it looks.
enum class ButtonRole
{
    Usual,
    Main,  // the one that a screen or dialog is about
    Quiet, // the way out
    Danger
};

// Something to press. What it shows are its own text and sprite, and whatever lies on it.
class UIButton : public UIWidget
{
    COMPONENT(UIButton)
    UIButton();

    using Clicks = std::vector<Callback<>>;

    // Runs in the order of adding; the same method of the same object counts once.
    template <class Owner, class Result>
    void OnPressed(Owner& owner, Result (Owner::*method)())
    {
        AddClick({owner, Method<>(method)});
    }
    void AddClick(const Callback<>& click);
    // A tutorial takes the list out, and puts it back.
    const Clicks& ClickList() const { return m_clicks; }
    Clicks TakeClicks() { return std::exchange(m_clicks, {}); }
    void SetClicks(Clicks clicks) { m_clicks = std::move(clicks); }

    // For descriptions: type.Button<&Self::buttonFight>(&Self::Fight, "EditTeamConfirm").
    template <class Owner, class Base, class Result>
    void Bind(Owner& owner, Result (Base::*method)(), const char* name)
    {
        OnPressed(owner, static_cast<Result (Owner::*)()>(method)); // also one of a base that is no component
        if (*name) SetName(name);
        if constexpr (requires { requires std::is_same_v<typename Base::WayBack, Base>; }) TakeBackKey();
    }
    void TakeBackKey(); // the device's back key presses it
    template <class Owner, std::invocable Function>
    void Bind(Owner& owner, Function function, const char* name)
    {
        AddClick({owner, Method<>(function)});
        if (*name) SetName(name);
    }

    // The name under which the tutorial points at it, waits for it or forbids it; empty: not gated.
    const std::string& Name() const { return m_name; }
    void SetName(std::string name);

    // Whether it clicks. How it looks is apart: a button painted disabled still clicks.
    bool IsClickable() const { return m_clickable; }
    void SetClickable(bool clickable);
    bool IsPaintedDisabled() const { return m_paintedDisabled; }
    void PaintDisabled(bool disabled);

    const std::string& GetText() const { return m_text; }
    void SetText(std::string text);
    void SetText(const std::same_as<Text> auto& words) { Say(words); }
    const std::string& Sprite() const { return m_sprite; } // empty: the theme's own button
    void SetSprite(std::string name);
    ButtonRole Role() const { return m_role; }
    void SetRole(ButtonRole role) { SetRole(role, true); }
    // As a generated layout reads it from the names; what the screen itself has said holds.
    void GuessRole(ButtonRole role) { SetRole(role, false); }

    // The button whose click is being handled, else null.
    static UIButton* Current();

    // Asked before a named button does anything; false: it does nothing. Told the name of each set-up too.
    struct Gate
    {
        bool (*mayPress)(const std::string& name) = nullptr;
        void (*named)(UIButton& button) = nullptr;
        void (*pressed)(const UIButton& button) = nullptr; // allowed, before what it does
    };
    static Gate s_gate;

protected:
    void FieldsSet() override;
    void Click();
    void Pressed(bool down);
    virtual void Tapped() {} // allowed by all; before the click list

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 10; }
    void SetRole(ButtonRole role, bool isSaid);
    void Say(const Text& words);
    void LanguageChanged();
    Text m_words; // said again in another language

    Clicks m_clicks;
    std::string m_name, m_text, m_sprite;
    ButtonRole m_role = ButtonRole::Usual;
    bool m_roleIsSaid = false;
    bool m_clickable = true;
    bool m_paintedDisabled = false;
    bool m_isDown = false;
};

// On or off. Showing a stored value is SetSilently: Set tells the listeners.
class UIToggle : public UIButton
{
    COMPONENT(UIToggle)

    bool IsOn() const { return m_on; }
    void Set(bool on);
    void SetSilently(bool on);
    Event<bool> onChanged; // a handler may set the toggle back

    // Of one group at most one is on, and a tap doesn't switch it off. 0: no group.
    int Group() const { return m_group; }
    void SetGroup(int group) { m_group = group; }

    static UIToggle* Current(); // the one whose change is being told

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void Tapped() override;
    void Draw(Canvas& canvas, const Rect& area) const override;
    bool m_on = false;
    int m_group = 0;
};

// A share from 0 to 1: filled, and with a thumb to drag where it may be touched.
class UISlider : public UIWidget
{
    COMPONENT(UISlider)
    UISlider();

    float Value() const { return m_value; }
    void Set(float value);
    void SetSilently(float value);
    int Steps() const { return m_steps; } // below 2: any value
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

// A slider that only shows.
class UIProgress : public UISlider
{
    PLAIN_COMPONENT(UIProgress)
    UIProgress() { SetTouchable(false); }
    void SetColors(const Color& hollow, const Color& fill, const Color& tip); // instead of the theme's

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    std::vector<Color> m_colors;
};

} // namespace kelmor
