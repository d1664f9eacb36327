#pragma once

#include "core/Ask.h"
#include "engine/Color.h"
#include "engine/Event.h"
#include "engine/Object.h"
#include "engine/ui/Box.h"

namespace kelmor
{

class UIBackButton;
class UITutorialFinger;
class UITypewriter;
class UIWidget;

// The tutorial's elements in front of everything: a mask with a hole, texts, arrows, fingers and fades. The tutorial's panel
// derives from this class and registers itself with SetCurrent. Without it, the functions have no effect and log a message.
//     TutorialOverlay::Current().ShowText({.content = "LESSON/WELCOME"});
class TutorialOverlay
{
public:
    virtual ~TutorialOverlay() = default;
    static TutorialOverlay& Current();
    static void SetCurrent(const Ref<TutorialOverlay>& overlay);
    static bool IsSpeaking(); // whether a text is shown

    // Whether the back key may press this button now. It can't leave a lesson that doesn't ask for it.
    static bool MayGoBack(UIBackButton& button);

    enum class ArrowType
    {
        None,
        Up,
        Down,
        Left,
        Right
    };

    // ---- the mask blocks all touches except those in its hole. Positions are relative to the UI's root. Handlers of taps on
    // the mask are added to existing ones.
    static bool IsOpMasked();
    static void EnableOpMask(const Box& hole, ArrowType arrow = ArrowType::None, const Callback<>& maskTapHandler = {});
    static void FullScreenOpMask(const Callback<>& maskTapHandler = {}); // without a hole
    static void DisableOpMask(bool immediately); // blocks all touches for a short time, so that a hasty tap has no effect
    virtual void BasicEnableOpMask(Vec2 pos, Vec2 size, ArrowType arrow, const Callback<>& maskTapHandler);
    virtual void BasicUpdateOpMaskPos(Vec2 pos);

    // ---- texts
    enum class TextPosition
    {
        Top,
        Center,
        Bottom,
        Left,
        Right,
        BottomLeft
    };
    struct Words
    {
        Text content;
        TextPosition position = TextPosition::Bottom;
        bool withPortrait = false;
        Text tip{};
        std::string portrait{};
        float rotateAngle = 0;
    };
    virtual void Tell(const Words& words); // outside of lessons; shown until the player taps
    virtual void ShowText(const Words& words);
    virtual void HideText();
    virtual bool IsTextHidden() const;
    virtual void SetTextHandler(const Callback<>& handler); // adds a handler for taps on the text
    virtual void ClearTextHandler();
    virtual UITypewriter* GetCurrentTextTypewriter() const;

    // ---- pointers. The caller destroys them. Null if they aren't available
    virtual Object* CreateArrow(UIWidget& at, ArrowType type, float away); // follows the widget
    virtual Object* CreateRemindFW(UIWidget& at); // corner marks that move there from the screen's corners
    virtual UITutorialFinger* CreateFinger();
    virtual Object* CreateTapEffect();

    // ---- fades of the whole screen; false if it can't begin now
    struct SlideTimes
    {
        float fadeIn = 0, fadeInPause = 0, fadeOut = 0, fadeOutPause = 0; // seconds
    };
    virtual bool SlideShow(const std::string& name, const SlideTimes& times, const Callback<>& finished);
    virtual bool ScreenFadeIn(float duration, const Color& color, const Callback<>& finished);
    virtual bool ScreenFadeOut(float duration, const Callback<>& finished);
    virtual bool StopScreenFade();

protected:
    virtual bool HasOpMask() const { return false; }
    virtual bool IsInHole(const Object& /*widget*/) const { return false; } // of the mask
    virtual void HideOpMask(float delay); // seconds until it is hidden, during which it has no hole
};

} // namespace kelmor
