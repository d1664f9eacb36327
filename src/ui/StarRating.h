#pragma once

#include "engine/ui/UIWidget.h"

namespace kelmor
{

// A row of stars. Those not reached are shown empty.
class StarRating : public UIWidget
{
    COMPONENT(StarRating)
    StarRating() { SetSize({200, 40}); }
    int most = 5;
    bool leftToRight = true; // false: filled from the right

    void SetStars(int count);
    int Stars() const { return m_count; }
    void SetSelected(bool selected) { Mark(m_isSelected, selected); }
    void SetInvalid(bool invalid) { Mark(m_isInvalid, invalid); }

private:
    void Mark(bool& mark, bool value);
    void Draw(Canvas& canvas, const Rect& area) const override;
    int m_count = 0;
    bool m_isSelected = false, m_isInvalid = false;
};

} // namespace kelmor
