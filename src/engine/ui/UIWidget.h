#pragma once

#include "engine/Color.h"
#include "engine/Object.h"
#include "engine/Rect.h"
#include "engine/ui/Box.h"

#include <array>

namespace kelmor
{

class Canvas;

enum class Pivot
{
    TopLeft,
    Top,
    TopRight,
    Left,
    Center,
    Right,
    BottomLeft,
    Bottom,
    BottomRight
};

// A rectangle in the interface, in UI units. Its pivot is at the object's position.
class UIWidget : public Component
{
    COMPONENT(UIWidget)

    Vec2 Size() const { return m_size; }
    void SetSize(Vec2 size);
    float Width() const { return m_size.x; }
    float Height() const { return m_size.y; }
    void SetPivot(Pivot pivot); // the rectangle remains in place, the object moves
    // Relative to the object.
    Box LocalBox() const;

    int Depth() const { return m_depth; } // within its panel; higher ones are in front
    void SetDepth(int depth);
    const Color& Tint() const { return m_color; }
    void SetTint(const Color& color);
    float Alpha() const { return m_alpha; } // also affects all widgets below it
    void SetAlpha(float alpha);
    float FinalAlpha() const;

    // Whether it receives touches. The touched area is never smaller than a thumb.
    bool IsTouchable() const { return m_touchable; }
    void SetTouchable(bool touchable) { m_touchable = touchable; }
    virtual Box TouchBox() const;

    // Attaches edges to another widget or panel: a fraction of its size (0 left or bottom, 1 right or top) and an offset.
    enum class Edge
    {
        Left,
        Right,
        Bottom,
        Top
    };
    void Anchor(Edge edge, Object& target, float share, float offset);
    void UpdateAnchors();
    void UpdateAnchorsEachFrame();

    // Call this when the widget looks different. Its picture is then drawn again.
    void Changed();
    virtual void FontsChanged() { Changed(); } // called when the sizes of texts have changed

protected:
    void Enabled() override;
    void Disabled() override;
    virtual void SizeChanged() {}
    void FieldsSet() override;

private:
    friend class UIPainter;
    // Draws the widget's own picture, with y pointing down from the upper left corner. Draws nothing by default.
    virtual void Draw(Canvas&, const Rect&) const {}
    // Returns an existing picture of this size that is shown instead, so that it needn't be copied.
    virtual std::shared_ptr<const class Picture> Finished(Vec2) const { return nullptr; }

    struct Tie
    {
        Ref<Object> target;
        float share = 0, offset = 0;
    };
    // How much it hides of what is behind it: 0 to 1.
    virtual float Hides() const { return 0; }
    // How far it draws beyond its edges, for example for shadows.
    virtual float Spill() const { return 0; }
    // How many pixels its picture has for each on the screen, in each direction. Fewer are enough for something soft that turns
    // or grows.
    virtual float Fineness() const { return 1; }

    Vec2 m_size{100, 100};
    Pivot m_pivot = Pivot::Center;
    int m_depth = 0;
    Color m_color{1, 1, 1, 1};
    float m_alpha = 1;
    bool m_touchable = false;
    std::unique_ptr<std::array<Tie, 4>> m_ties;
    std::uint32_t m_looks = 0; // number of calls to Changed()

    struct Painted
    {
        std::shared_ptr<const Picture> picture;
        std::uint32_t looks = 0;
        float scale = 0, wanted = 0;
        Rect opaque; // a large part of the picture that nothing shines through; may be empty
    };
    mutable Painted m_painted;
};

// Returns the position of a pivot; each coordinate is 0 (left or bottom) to 1.
Vec2 PivotShare(Pivot pivot);

// Returns the bounds of all widgets in a tree, relative to an object.
Box WidgetBounds(const Object& tree, const Object& relativeTo, bool withInactive = false);
inline Box WidgetBounds(const Object& tree) { return WidgetBounds(tree, tree); }
// Returns a depth in front of all widgets below this object.
int NextWidgetDepth(const Object& tree);

} // namespace kelmor
