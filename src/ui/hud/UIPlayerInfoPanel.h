#pragma once

#include "engine/ui/UIWidget.h"
#include "player/PlayerSnapshot.h"

namespace kelmor
{

// A player's card: portrait in its frame, level, name, and how far the next level is.
class UIPlayerInfoPanel : public UIWidget
{
    PLAIN_COMPONENT(UIPlayerInfoPanel)
    UIPlayerInfoPanel() { SetSize({430, 116}); }

    void SetInfo(const UIPlayerInfo& info); // the bar runs to its new place
    const UIPlayerInfo& Info() const { return m_info; }
    float ExpShare() const { return m_share; }      // as it is seen now
    static float ShareOf(const UIPlayerInfo& info); // full where no level follows

private:
    void Fill(float share);
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 8; }
    UIPlayerInfo m_info;
    float m_share = 0;
    bool m_isKnown = false;
};

} // namespace kelmor
