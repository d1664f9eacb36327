#pragma once

#include "engine/ui/UIWidget.h"
#include "player/PlayerSnapshot.h"

namespace kelmor
{

// A player's card: portrait in its frame, level, name, and how far the next level is.
class UIPlayerInfoPanel : public UIWidget
{
    COMPONENT(UIPlayerInfoPanel)
    UIPlayerInfoPanel() { SetSize({430, 116}); }
    Event<> onTapped; // where it is touchable

    void SetInfo(const UIPlayerInfo& info); // the bar runs to its new place, past its end for a new level
    const UIPlayerInfo& Info() const { return m_info; }
    float ExpShare() const { return m_share; } // these two as they are seen now
    int ShownLevel() const { return m_level; }
    static float ShareOf(const UIPlayerInfo& info); // full where no level follows

private:
    void Tap() { onTapped(); }
    void Fill(float share);
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 8; }
    UIPlayerInfo m_info;
    float m_share = 0;
    int m_level = 0; // as it is seen now
    bool m_isKnown = false;
};

} // namespace kelmor
