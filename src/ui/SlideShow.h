#pragma once

#include "engine/Easing.h"
#include "engine/Process.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"

// The story that a new player sees while the game starts: pages, and on them things that move, turn, grow and fade when
// their page comes or goes. What it tells stands in the template "LoadingSlide".
namespace kelmor
{

enum class ActionTrigger
{
    GroupIn,
    GroupOut,
    GroupGoBackIn, // a page is seen again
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
    Vec3 to{0};                   // place, angles or scale
    float from = 0, until = 1;    // opacity
    float time = 0.5f, delay = 0; // seconds
    Ease ease = Ease::OutQuad;
    std::vector<Ref<Object>> responseGroups; // the pages that it answers to; none: the one that it lies on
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

// A button that sets something on its page in motion.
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
    std::vector<Ref<UILoadingSlideItem>> items; // none: all below
    Ref<UIButton> groupEndBtn, previousGroupBtn;
    float autoEndGroupSecond = 0; // goes on by itself; 0: never
    std::vector<SlideButtonAction> buttonActions;

    void Trigger(ActionTrigger trigger);
    void Start(); // it is shown
    void OnEndButtonClick();
    void OnPreviousGroupBtnClick();

protected:
    void Created() override;

private:
    void OnButtonActionClick();
    bool m_nextGrouped = false; // it has handed over to the next one
};

class UILoadingSlideMgr : public Component
{
    COMPONENT(UILoadingSlideMgr)
    std::vector<Ref<UILoadingSlideGroup>> groups;
    Ref<UIButton> btnReady, skipBtn, replayBtn;
    Ref<UIProgress> progressbar; // how far the game is, until it is ready
    Ref<UILabel> LabelDescription;

    // Shows it, unless this player has seen it. Done when they go on into the game.
    static Outcome<bool> Play();
    static bool NeedSlideShow();
    static bool IsSkipped(); // in this run, and the player has confirmed it
    static UILoadingSlideMgr* Current();
    static UILoadingSlideMgr* Show(); // whoever has seen it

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

    int m_currentGroup = 0; // how many have been started, less those stepped back from
    bool m_isReady = false, m_isAsking = false, m_isReplaced = false, m_isException = false;
};

} // namespace kelmor
