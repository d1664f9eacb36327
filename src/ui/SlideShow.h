#pragma once

#include "engine/Easing.h"
#include "engine/Process.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"

// The story that new players see while the game starts. It consists of pages with items that move, rotate, scale and fade when
// their page is shown or hidden. The content is in the template "LoadingSlide".
namespace kelmor
{

enum class ActionTrigger
{
    GroupIn,
    GroupOut,
    GroupGoBackIn, // a page is shown again
    GroupGoBackOut
};

enum class SlideMotion
{
    Move,
    Rotate,
    Scale,
    Fade,
    Show,
    Hide
};

struct SlideAction
{
    std::vector<ActionTrigger> triggers;
    SlideMotion motion = SlideMotion::Fade;
    Vec3 to{0};                   // position, angles or scale
    float from = 0, until = 1;    // opacity
    float time = 0.5f, delay = 0; // seconds
    Ease ease = Ease::OutQuad;
    std::vector<Ref<Object>> responseGroups; // the pages to which it reacts; empty: its own page
    using Members =
        MemberList<&SlideAction::triggers, &SlideAction::motion, &SlideAction::to, &SlideAction::from, &SlideAction::until,
                   &SlideAction::time, &SlideAction::delay, &SlideAction::ease, &SlideAction::responseGroups>;
};

class UILoadingSlideItem : public Component
{
    COMPONENT(UILoadingSlideItem)
    std::vector<SlideAction> actions;
    void TriggerActions(ActionTrigger trigger, const Object& group);

private:
    void Do(const SlideAction& action);
    void Appear() { GetObject().SetActive(true); }
    void Vanish() { GetObject().SetActive(false); }
};

// A button that starts an animation on its page.
struct SlideButtonAction
{
    Ref<UIButton> button;
    Ref<UILoadingSlideItem> item;
    ActionTrigger trigger = ActionTrigger::GroupIn;
    using Members = MemberList<&SlideButtonAction::button, &SlideButtonAction::item, &SlideButtonAction::trigger>;
};

// A page.
class UILoadingSlideGroup : public Component
{
    COMPONENT(UILoadingSlideGroup)
    std::vector<Ref<UILoadingSlideItem>> items; // empty: all below this object
    Ref<UIButton> groupEndBtn, previousGroupBtn;
    float autoEndGroupSecond = 0; // time until the next page; 0: only by a tap
    std::vector<SlideButtonAction> buttonActions;

    void Trigger(ActionTrigger trigger);
    void Start(); // called when it is shown
    void OnEndButtonClick();
    void OnPreviousGroupBtnClick();

protected:
    void Created() override;

private:
    void OnButtonActionClick();
    bool m_nextGrouped = false; // the next page has been started
};

class UILoadingSlideMgr : public Component
{
    COMPONENT(UILoadingSlideMgr)
    std::vector<Ref<UILoadingSlideGroup>> groups;
    Ref<UIButton> btnReady, skipBtn, replayBtn;
    Ref<UIProgress> progressbar; // loading progress, until the game is ready
    Ref<UILabel> LabelDescription;

    // Shows it unless the player has already seen it. Ends when the player continues into the game.
    static Outcome<bool> Play();
    static bool NeedSlideShow();
    static bool IsSkipped(); // whether the player has skipped it since the program started
    static UILoadingSlideMgr* Current();
    static UILoadingSlideMgr* Show(); // even if the player has already seen it

    void NextGroup();
    void PreviousGroup();
    int CurrentGroup() const { return m_currentGroup; }

protected:
    void Started() override;
    void Update() override;
    void Destroyed() override;

private:
    Process Begin();
    void ShowButtons();
    void ShowProgress();
    Process Leave();
    void TriggerReady();
    Process Skip();
    void Replay();
    Process HandleException();

    int m_currentGroup = 0; // number of pages started, less those from which the player went back
    bool m_isReady = false, m_isAsking = false, m_isReplaced = false, m_isException = false;
};

} // namespace kelmor
