#pragma once

#include "engine/Easing.h"
#include "engine/Process.h"
#include "engine/sound/AudioSource.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"

// The story that new players see while the game starts. It consists of pages with items that move, rotate, scale, fade and blur
// when their page is shown or hidden. Pages can have music. The content is in the template "LoadingSlide".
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
    Blur, // only textures
    Show,
    Hide
};

struct SlideAction
{
    std::vector<ActionTrigger> triggers;
    SlideMotion motion = SlideMotion::Fade;
    Vec3 to{0};                   // position, angles or scale
    float from = 0, until = 1;    // opacity, or width of the blur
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
    void UpdateBlurValue(float width);
    void Appear() { GetObject().SetActive(true); }
    void Vanish() { GetObject().SetActive(false); }
    int m_blur = 0; // as drawn last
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

// The music of a page. It goes on if the next page has the same.
struct GroupBgMusic
{
    std::string music; // a sound
    float startDelayMillisecond = 0, fadeinMillisecond = 1000;
    Ease fadeInEaseType = Ease::Linear;
    float stopDelayMillisecond = 0, fadeoutMillisecond = 1000;
    Ease fadeOutEaseType = Ease::Linear;
    using Members = MemberList<&GroupBgMusic::music, &GroupBgMusic::startDelayMillisecond, &GroupBgMusic::fadeinMillisecond,
                               &GroupBgMusic::fadeInEaseType, &GroupBgMusic::stopDelayMillisecond,
                               &GroupBgMusic::fadeoutMillisecond, &GroupBgMusic::fadeOutEaseType>;
};

class SlideMusic : public Component
{
    PLAIN_COMPONENT(SlideMusic)
    Process FadeIn(GroupBgMusic how);
    void FadeOut(const GroupBgMusic& how); // then it is destroyed
    bool IsFadingIn() const;               // or hasn't begun yet
    const AudioSource& Source() const { return *m_source; }

protected:
    void Created() override { m_source = GetObject().Add<AudioSource>(); }

private:
    void SetVolume(float volume) { m_source->volume = volume; }
    void End() { GetObject().Destroy(); }
    Ref<AudioSource> m_source;
};

class UILoadingSlideMgr : public Component
{
    COMPONENT(UILoadingSlideMgr)
    std::vector<Ref<UILoadingSlideGroup>> groups;
    std::vector<GroupBgMusic> groupMusics; // by page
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
    bool IsAsking() const { return m_isAsking; }              // whether the player is asked to confirm the skip
    const SlideMusic* Music() const { return m_music.Get(); } // null: silence

protected:
    void Started() override;
    void Update() override;
    void Destroyed() override;

private:
    Process Begin();
    void OnSwitchGroup(int from, int to);
    void GroupMusicStart(const GroupBgMusic& music);
    void GroupMusicStop(const GroupBgMusic& music);
    void ShowButtons();
    void ShowProgress();
    Process Leave();
    void TriggerReady();
    Process Skip();
    void Replay();
    Process HandleException();

    Ref<SlideMusic> m_music, m_oldMusic; // the old one fades out
    int m_currentGroup = 0;              // number of pages started, less those from which the player went back
    bool m_isReady = false, m_isAsking = false, m_isReplaced = false, m_isException = false;
};

} // namespace kelmor
