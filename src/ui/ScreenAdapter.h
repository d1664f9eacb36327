#pragma once

#include "engine/ui/UIRoot.h"

#include <vector>

// For layouts that somebody has arranged: how they follow the shape of the screen. They do so when they appear and whenever
// the screen changes.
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

// Stands so far from the left or right edge of the screen, whatever its shape.
class UIAtEdge : public FollowsScreen
{
    COMPONENT(UIAtEdge)
    float fromLeft = 0, fromRight = 0; // the one that isn't 0 counts
    void Fit() override;
};

// Where a screen is wide, as phones are, this has more room than at 4:3: it moves, or grows by so much. A list takes as many
// cells in a line as fit.
class UIOnWide : public FollowsScreen
{
    COMPONENT(UIOnWide)
    static constexpr float kWide = 1840;
    Vec2 moved{0}, grown{0};
    bool only = false; // elsewhere it can't be seen
    void Fit() override;

private:
    bool m_isWide = false;
};

// The card behind parts that a template arranges: as high as what is shown beside it.
class UIFitted : public Component
{
    COMPONENT(UIFitted)
    float margin = 40;
    float sides = 0; // also as wide, and so much more on both sides; 0: as wide as it is

protected:
    void LateUpdate() override;
};

// As wide as the screen and of one shape; the whole of it shrinks by a margin that goes from one number at 4:3 to another at
// 16:9, and on still wider screens so that it fits their height.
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
    float relativeHeight = 0.56f; // of the width
    float relativeHMarginMin = 0, relativeHMarginMax = 0;
    void Fit() override;
};

// Takes a share of a container's width, and the height that goes with it. Without a container: the screen's.
class StretchBasedOnWidth : public FollowsScreen
{
    COMPONENT(StretchBasedOnWidth)
    Ref<Object> container;
    float relativeSize = 1;
    Vec2 initialSize{1, 1};   // its shape
    Vec2 borderPadding{0, 0}; // less by this
    void Fit() override;
};

// Scales its object with the width of the screen.
class UIScaleBasedOnWidth : public FollowsScreen
{
    COMPONENT(UIScaleBasedOnWidth)
    int screenWidth = 1024; // where the scale is 1
    Vec2 initialSize{1, 1}; // its shape
    void Fit() override;
};

// Another number for some sizes of screens, in inches from corner to corner.
struct PlatformResolutionRange
{
    float left = 0, right = 0; // in either order, themselves not included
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
