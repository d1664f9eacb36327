#pragma once

#include "engine/ui/UIPanel.h"

namespace kelmor
{

// The root of an interface tree. Its height in UI units is fixed and its width depends on the screen: 1920 x 1080 pixels give
// 1920 x 1080 units, 2048 x 1536 pixels give 1440 x 1080. The centre of the screen is at (0, 0).
class UIRoot : public Component
{
    COMPONENT(UIRoot)

    float ActiveHeight() const { return m_height; }
    float ActiveWidth() const;
    Box ScreenBox() const { return Box::Around(Vec2(0), {ActiveWidth(), ActiveHeight()}); }
    float UnitsPerPixel() const;
    int Order() const { return m_order; } // roots with a higher order are in front
    void SetOrder(int order);
    // A root that isn't drawn still exists and is updated.
    bool IsDrawn() const { return m_drawn; }
    void SetDrawn(bool drawn);

    // Converts from pixels. (0, 0) is at the bottom left, as for touches.
    Vec2 FromScreen(Vec2 pixels) const;
    Vec2 ToScreen(Vec2 point) const;

    static UIRoot* Above(const Object& object);
    static std::vector<UIRoot*> All(); // from back to front

    // Raised in the frame in which the screen's size has changed.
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
