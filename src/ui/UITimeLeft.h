#pragma once

#include "config/Deadline.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"

namespace kelmor
{

struct TimeWords
{
    bool clock = false;     // "01:02:05" instead of "1h 2m"
    bool singleNum = false; // the largest unit alone
};

// The time left until a deadline, hidden without one. A declared part like any other label.
//     timeLeft.Show(m_end, "PURCHASE/RESET_TIME", &Self::Changed);     at the end: refill, ask again, leave or nothing
// The text of the key has "{0}" for the time, or stands before it. It stands still while the server is asked for its
// time. What is to happen at the end belongs to whoever shows it: a component at or above this label. It comes once,
// while that one is active; for a deadline that has passed in the meantime, at once when it is active again.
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
    // Fills while the time passes; wholeSeconds is how long that takes in all.
    void ShowBar(UISlider& bar, double wholeSeconds);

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
    int m_written = -1; // the seconds that the text tells
};

} // namespace kelmor
