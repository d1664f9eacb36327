#pragma once

#include "config/Deadline.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"

namespace kelmor
{

struct TimeWords
{
    bool clock = false;     // "01:02:05" instead of "1h 2m"
    bool singleNum = false; // only the largest unit
};

// Shows the time left until a deadline; hidden if there is none. Use it as a declared part, like other labels.
//     timeLeft.Show(m_end, "PURCHASE/RESET_TIME", &Self::Changed);     the method called at the end, or nothing
// The text contains "{0}" for the time; otherwise the time is added at the end. The display pauses while the server's time is
// being requested. The method must belong to a component on or above this label. It is called once, while that component is
// active. If the deadline passes while it is inactive, it is called when the component becomes active. Without a method, the
// label is hidden at the end. If the label has a tweener, that plays during the last minute.
class UITimeLeft : public UILabel
{
    PLAIN_COMPONENT(UITimeLeft)
public:
    void Show(const Deadline& end, std::string key = {}, TimeWords words = {}) { Begin(end, std::move(key), words, *this, {}); }
    template <class Owner, class Result>
    void Show(const Deadline& end, std::string key, Result (Owner::*ended)(), TimeWords words = {})
    {
        Begin(end, std::move(key), words, GetObject().GetAbove<Owner>(true), ended);
    }
    // Fills the bar as time passes, or empties it. wholeSeconds: the total duration.
    void ShowBar(UISlider& bar, double wholeSeconds, bool empties = false);

private:
    void Begin(const Deadline& end, std::string key, TimeWords words, const Ref<Component>& owner, const Method<>& ended);
    void Tick();
    void Write();

    Deadline m_end;
    std::string m_key;
    TimeWords m_words;
    Ref<Component> m_owner;
    Method<> m_ended;
    Ref<UISlider> m_bar;
    double m_wholeSeconds = 0;
    bool m_empties = false;
    int m_written = -1; // the seconds in the current text
};

} // namespace kelmor
