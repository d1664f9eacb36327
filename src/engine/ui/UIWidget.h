#pragma once

#include "engine/Color.h"
#include "engine/Object.h"
#include "engine/Rect.h"
#include "engine/ui/Box.h"

#include <array>

namespace kelmor
{

class Canvas;
class UIPanel;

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

// A rectangle of the interface: in UI units, around its pivot, which stands where its object is.
class UIWidget : public Component
{
    COMPONENT(UIWidget)

    Vec2 Size() const { return m_size; }
    void SetSize(Vec2 size);
    float Width() const { return m_size.x; }
    float Height() const { return m_size.y; }
    void SetPivot(Pivot pivot); // the rectangle stays, the object moves
    // Relative to its object.
    Box LocalBox() const;

    int Depth() const { return m_depth; } // within its panel: higher is in front
    void SetDepth(int depth);
    const Color& Tint() const { return m_color; }
    void SetTint(const Color& color);
    float Alpha() const { return m_alpha; } // also of all widgets below
    void SetAlpha(float alpha);
    float FinalAlpha() const;

    // Whether it takes the finger: in its box, which is never smaller than a thumb.
    bool IsTouchable() const { return m_touchable; }
    void SetTouchable(bool touchable) { m_touchable = touchable; }
    virtual Box TouchBox() const;

    UIPanel* Panel() const;

    // Edges tied to another widget or panel: a share of it (0 left or bottom, 1 right or top) and an offset.
    enum class Edge
    {
        Left,
        Right,
        Bottom,
        Top
    };
    enum class Follow
    {
        Once,
        EachFrame,
        OnDemand
    };
    void Anchor(Edge edge, Object& target, float share, float offset);
    void SetFollow(Follow follow);
    void UpdateAnchors();

    // What is drawn has changed; its picture is made anew.
    void Changed();
    virtual void FontsChanged() { Changed(); } // texts have other sizes now

protected:
    void Enabled() override;
    void Disabled() override;
    virtual void SizeChanged() {}
    void FieldsSet() override;

private:
    friend class UIPainter;
    // Into its own picture, y downwards from its upper left corner; nothing by default.
    virtual void Draw(Canvas&, const Rect&) const {}

    struct Tie
    {
        Ref<Object> target;
        float share = 0, offset = 0;
    };
    // Nothing is seen through it, wherever it is.
    virtual bool IsOpaque() const { return false; }
    // How far it draws beyond its edges: shadows, glows.
    virtual float Spill() const { return 0; }

    Vec2 m_size{100, 100};
    Pivot m_pivot = Pivot::Center;
    int m_depth = 0;
    Color m_color{1, 1, 1, 1};
    float m_alpha = 1;
    bool m_touchable = false;
    Follow m_follow = Follow::Once;
    std::unique_ptr<std::array<Tie, 4>> m_ties;
    std::uint32_t m_looks = 0; // counts what Changed() told

    struct Painted
    {
        std::shared_ptr<const class Picture> picture;
        std::uint32_t looks = 0;
        float scale = 0, wanted = 0;
    };
    mutable Painted m_painted;
};

// From 0 at the left or bottom edge to 1.
Vec2 PivotShare(Pivot pivot);

// Round all widgets of a tree, relative to an object.
Box WidgetBounds(const Object& tree, const Object& relativeTo, bool withInactive = false);
inline Box WidgetBounds(const Object& tree) { return WidgetBounds(tree, tree); }
// One above the highest below this object.
int NextWidgetDepth(const Object& tree);

} // namespace kelmor
