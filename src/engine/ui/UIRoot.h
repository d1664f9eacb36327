#pragma once

#include "engine/ui/UIPanel.h"

namespace kelmor
{

// The top of an interface tree. Its height in UI units is fixed, the width follows the screen: 1920 x 1080 pixels
// give 1920 x 1080, 2048 x 1536 give 1440 x 1080. The middle of the screen is at (0, 0).
class UIRoot : public Component
{
    COMPONENT(UIRoot)

    float ActiveHeight() const { return m_height; }
    float ActiveWidth() const;
    Box ScreenBox() const { return Box::Around(Vec2(0), {ActiveWidth(), ActiveHeight()}); }
    float UnitsPerPixel() const;
    int Order() const { return m_order; } // a root of higher order is in front as a whole
    void SetOrder(int order);
    // A root that isn't drawn is still there and goes on.
    bool IsDrawn() const { return m_drawn; }
    void SetDrawn(bool drawn);

    // Pixels with (0, 0) at the bottom left, as touches have them.
    Vec2 FromScreen(Vec2 pixels) const;
    Vec2 ToScreen(Vec2 point) const;

    static UIRoot* Above(const Object& object);
    static std::vector<UIRoot*> All(); // from back to front

    // Raised by the frame in which the screen's size is another one.
    static Event<>& OnScreenResized();

protected:
    void Enabled() override;
    void Disabled() override;

private:
    float m_height = 1080;
    int m_order = 0;
    bool m_drawn = true;
};

} // namespace kelmor
