#pragma once

#include "engine/ui/UIWidget.h"
#include "player/PlayerSnapshot.h"

namespace kelmor
{

// A player's card with portrait, level, name and the progress to the next level.
class UIPlayerInfoPanel : public UIWidget
{
    COMPONENT(UIPlayerInfoPanel)
    UIPlayerInfoPanel() { SetSize({430, 116}); }
    Event<> onTapped; // only if the widget is touchable

    void SetInfo(const UIPlayerInfo& info); // animates the bar, passing its end for a new level
    const UIPlayerInfo& Info() const { return m_info; }
    float ExpShare() const { return m_share; } // this and the next are the values currently shown
    int ShownLevel() const { return m_level; }
    static float ShareOf(const UIPlayerInfo& info); // 1 at the highest level

private:
    void Tap() { onTapped(); }
    void Fill(float share);
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 8; }
    UIPlayerInfo m_info;
    float m_share = 0;
    int m_level = 0; // currently shown
    bool m_isKnown = false;
};

} // namespace kelmor
