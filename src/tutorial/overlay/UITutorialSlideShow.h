#pragma once

#include "engine/Process.h"
#include "ui/TutorialOverlay.h"

namespace kelmor
{

// A story told by pictures with captions, defined by a template. Continues after a while or with a tap.
class UITutorialSlideShow : public Component
{
    COMPONENT(UITutorialSlideShow)
    struct Slide
    {
        Ref<Object> root;               // its "label" appears slowly
        float fadein = 0, duration = 0; // seconds; 0: the show's own
        using Members = MemberList<&Slide::root, &Slide::fadein, &Slide::duration>;
    };
    float defaultFadein = 1, defaultDuration = 5;
    std::vector<Slide> slides;

    Process Play(); // ends with the last one, which stays

protected:
    void Created() override;
    void Destroyed() override;

private:
    void HandleOnTap() { m_isTapped = true; }
    bool m_isTapped = false;
};

// Carries one through: to black, the show, to black again and back to the game.
class UITutorialSlideShowMgr : public Component
{
    PLAIN_COMPONENT(UITutorialSlideShowMgr)
    Process Begin(std::string name, TutorialOverlay::SlideTimes times, Callback<> finished);

private:
    static constexpr Color SCREEN_FADE_COLOR{0, 0, 0, 1};
    Task<void> ToBlack(float seconds, float pause);
    void Faded() { m_isBlack = true; }
    bool m_isBlack = false;
};

} // namespace kelmor
