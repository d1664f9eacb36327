#pragma once

#include "engine/Process.h"
#include "engine/Tween.h"
#include "engine/ui/UIButton.h"
#include "tutorial/overlay/UIOperationMask.h"
#include "tutorial/overlay/UITutorialText.h"

#include <optional>

namespace kelmor
{

// A rectangle filled with the widget's tint.
class UIColorSheet : public UIWidget
{
    PLAIN_COMPONENT(UIColorSheet)
private:
    void Draw(Canvas& canvas, const Rect& area) const override;
};

// The tutorial's display in front of all screens and dialogs. It contains no logic of the lessons.
class GamePanelTutorial : public Component, public TutorialOverlay
{
    COMPONENT(GamePanelTutorial)
    Ref<UIOperationMask> opMask;
    Ref<UITutorialText> text;
    Ref<Object> arrowRoot, teaching; // teaching: contains the mask and the texts
    Ref<UIColorSheet> screenFade;
    Ref<UIButton> hintBut; // shows and hides what a lesson points at
    Ref<UILabel> hintLabel;

    static void Begin();             // call it when the player's data has been loaded
    static GamePanelTutorial* Ins(); // null before that

    bool TakesEverything() const; // neither the game nor the text accepts touches
    // The expected movement of the finger in pixels, from and to; both are equal for a tap.
    std::optional<std::pair<Vec2, Vec2>> Wanted() const;

    void BasicEnableOpMask(Vec2 pos, Vec2 size, ArrowType arrow, const Callback<>& maskTapHandler) override;
    void BasicUpdateOpMaskPos(Vec2 pos) override;
    void Tell(const Words& words) override;
    void ShowText(const Words& words) override;
    void HideText() override;
    bool IsTextHidden() const override;
    void SetTextHandler(const Callback<>& handler) override { m_onTextTap.push_back(handler); }
    void ClearTextHandler() override { m_onTextTap.clear(); }
    UITypewriter* GetCurrentTextTypewriter() const override { return text->LastTypewriter(); }
    Object* CreateArrow(UIWidget& at, ArrowType type, float away) override;
    Object* CreateRemindFW(UIWidget& at) override;
    UITutorialFinger* CreateFinger() override;
    Object* CreateTapEffect() override;
    bool SlideShow(const std::string& name, const SlideTimes& times, const Callback<>& finished) override;
    // Fade the screen to a colour, and back to the game. Only one fade can run at a time.
    bool ScreenFadeIn(float duration, const Color& color, const Callback<>& finished) override;
    bool ScreenFadeOut(float duration, const Callback<>& finished) override;
    bool StopScreenFade() override;

    Event<> onHint; // its button

protected:
    void Created() override;
    void Update() override;
    bool HasOpMask() const override { return opMask->GetObject().IsActiveSelf(); }
    bool IsInHole(const Object& widget) const override;
    void HideOpMask(float delay) override;

private:
    using Handlers = std::vector<Callback<>>;
    enum class ScreenFadeState
    {
        None,
        FadingIn,
        In,
        FadingOut
    };
    static void Call(Handlers handlers); // a copy: they change each other
    void HandleMaskTap();
    void HandleTutorialTextTap() { Call(m_onTextTap); }
    void ReadOn();
    void Hint() { onHint(); }
    Process DelayDisableMask(double seconds);
    void Fade(float to, float duration, const Callback<>& finished);
    void Faded();

    Handlers m_onMaskTap, m_onTextTap;
    Process m_delayDisableMask;
    ScreenFadeState m_screenFadeState = ScreenFadeState::None;
    Callback<> m_screenFadeFinished;
    Ref<Object> m_slideShow;
};

} // namespace kelmor
