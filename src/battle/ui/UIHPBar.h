#pragma once

#include "engine/ui/UIWidget.h"

namespace kelmor
{

// A bar for hit points: the remaining ones, the shields, and for a moment the loss from a strong hit. The distance between two
// marks stands for the same number of hit points on all bars of a battle.
class UIHPBar : public UIWidget
{
    COMPONENT(UIHPBar)
    UIHPBar() { SetSize({130, 14}); }

    Color fill = Color::Hex(0x7CC56B);
    // A loss of this share of the whole is shown: it waits, then follows.
    float reductionEffectThreshold = 0.1f, reductionEffectDuration = 1, reductionEffectDelay = 0.2f;
    bool meters = true; // the marks

    bool SetHP(int current, int max, int extend = 0); // false: nothing has changed
    int Current() const { return m_current; }
    float Trailing() const { return m_trailing; } // the share up to which a loss is still seen
    // For a bar with several layers: the colours of the top layer and of the next one; clear for none.
    void SetLayer(const Color& top, const Color& next);

    // The hit points between two marks, if `largest` is the highest number in the battle: a round number, with four to ten
    // marks.
    static int UnitHP(int largest);

protected:
    void Update() override;

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    int m_current = -1, m_max = 1, m_extend = -1;
    Color m_next = kClear;
    float m_trailing = 0, m_trailsFrom = 0, m_trailsSince = -1; // seconds; below 0: no loss is shown
};

} // namespace kelmor
