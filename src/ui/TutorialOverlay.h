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

// What the tutorial lays over everything: a mask with a hole, words, arrows, fingers and fades. The tutorial's panel derives
// from this and says so with SetCurrent. Until then all of it is harmless: it logs that, and answers as these do.
//     TutorialOverlay::Current().ShowText({.content = "LESSON/WELCOME"});
class TutorialOverlay
{
public:
    virtual ~TutorialOverlay() = default;
    static TutorialOverlay& Current();
    static void SetCurrent(const Ref<TutorialOverlay>& overlay);

    // The back key leaves no lesson unasked.
    static bool MayGoBack(UIBackButton& button);

    enum class ArrowType
    {
        None,
        Up,
        Down,
        Left,
        Right
    };

    // ---- the mask takes all touches but those in its hole. Places are those of the UI's root; who listens to a tap on the
    // mask is added to the others.
    static bool IsOpMasked();
    static void EnableOpMask(const Box& hole, ArrowType arrow = ArrowType::None, const Callback<>& maskTapHandler = {});
    static void FullScreenOpMask(const Callback<>& maskTapHandler = {}); // without a hole
    static void DisableOpMask(bool immediately); // for a last moment it takes all touches, so that no hasty tap goes astray
    virtual void BasicEnableOpMask(Vec2 pos, Vec2 size, ArrowType arrow, const Callback<>& maskTapHandler);
    virtual void BasicUpdateOpMaskPos(Vec2 pos);

    // ---- words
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
    virtual void Tell(const Words& words); // outside of lessons: until the player has tapped it away
    virtual void ShowText(const Words& words);
    virtual void HideText();
    virtual bool IsTextHidden() const;
    virtual void SetTextHandler(const Callback<>& handler); // of a tap on the text, beside the others
    virtual void ClearTextHandler();
    virtual UITypewriter* GetCurrentTextTypewriter() const;

    // ---- pointers, for whoever makes them to take away; null if there are none
    virtual Object* CreateArrow(UIWidget& at, ArrowType type, float away); // stays beside it
    virtual Object* CreateRemindFW(UIWidget& at);                          // corners that fly there from the screen's
    virtual UITutorialFinger* CreateFinger();
    virtual Object* CreateTapEffect();

    // ---- the whole screen; false if that can't begin now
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
    virtual void HideOpMask(float delay); // seconds in which it has no hole any more
};

} // namespace kelmor
