#pragma once

#include "engine/ui/UIRoot.h"

#include <vector>

// Components that adapt templates to the shape of the screen, when they appear and whenever the screen changes.
//     buttonBack
//         [UIAtEdge]
//             fromLeft: 74
namespace kelmor
{

class FollowsScreen : public Component
{
    PLAIN_COMPONENT(FollowsScreen)
    virtual void Fit() = 0;

protected:
    void Enabled() override;
    void Disabled() override;
};

// Keeps a fixed distance from the left or right edge of the screen.
class UIAtEdge : public FollowsScreen
{
    COMPONENT(UIAtEdge)
    float fromLeft = 0, fromRight = 0; // set one of the two
    void Fit() override;
};

// Moves or enlarges the object on screens wider than 4:3, such as phones. A list then shows as many cells in a line as fit.
// `movedBy` and `grownBy` follow the width beyond 16:9: 0.5 keeps the distance from the right edge.
class UIOnWide : public FollowsScreen
{
    COMPONENT(UIOnWide)
    static constexpr float kWide = 1840;
    Vec2 moved{0}, grown{0};
    float movedBy = 0, grownBy = 0;
    bool only = false; // hidden on screens that aren't wide
    void Fit() override;

private:
    Vec2 m_moved{0}, m_grown{0}; // so far
};

// Makes a card as high as the visible parts in front of it.
class UIFitted : public Component
{
    COMPONENT(UIFitted)
    float margin = 40;
    float sides = 0; // also adapts the width, with this margin on both sides; 0: keeps the width

protected:
    void LateUpdate() override;
};

// Scales the object to the width of the screen with a fixed shape. The margin changes from its value for 4:3 to the one for
// 16:9. On wider screens, the object is scaled to fit the height.
class ScreenAdapter : public FollowsScreen
{
    COMPONENT(ScreenAdapter)
    static constexpr float SCREEN_RATIO_MIN = 1.33f, SCREEN_RATIO_MAX = 1.78f;
    enum VerticalAlginMode
    {
        Top,
        Center,
        Bottom
    };
    VerticalAlginMode verticalAlign = Center;
    float relativeHeight = 0.56f; // relative to the width
    float relativeHMarginMin = 0, relativeHMarginMax = 0;
    void Fit() override;
};

// Sets the width to a share of the container's, or of the screen's if there is none, and the height accordingly.
class StretchBasedOnWidth : public FollowsScreen
{
    COMPONENT(StretchBasedOnWidth)
    Ref<Object> container;
    float relativeSize = 1;
    Vec2 initialSize{1, 1};   // its shape
    Vec2 borderPadding{0, 0}; // subtracted from the size
    void Fit() override;
};

// Scales its object with the width of the screen.
class UIScaleBasedOnWidth : public FollowsScreen
{
    COMPONENT(UIScaleBasedOnWidth)
    int screenWidth = 1024; // the width at which the scale is 1
    Vec2 initialSize{1, 1}; // its shape
    void Fit() override;
};

// Chooses a value by the screen's diagonal in inches.
struct PlatformResolutionRange
{
    float left = 0, right = 0; // limits of the range in any order, excluding both
    bool InRange(float inches) const { return (left - inches) * (right - inches) < 0; }
};
struct PlatformFloat
{
    float value = 0;
    std::vector<PlatformResolutionRange> ranges;
    std::vector<float> values; // one for each range
    operator float() const;
};

} // namespace kelmor
