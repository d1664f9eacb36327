#pragma once

#include "engine/Rect.h"
#include "engine/draw/Picture.h"

#include <functional>
#include <initializer_list>
#include <span>
#include <vector>

struct _cairo;

// Draws 2D graphics into a picture. y points down.
namespace kelmor
{

// An outline that consists of lines and curves.
class Shape
{
public:
    static Shape Box(const Rect& rect, float radius = 0);
    static Shape Oval(const Rect& rect);
    static Shape Polygon(std::span<const Vec2> corners);
    static Shape Polygon(std::initializer_list<Vec2> corners) { return Polygon({corners.begin(), corners.size()}); }
    static Shape Star(Vec2 center, float radius, int points, float inner = 0.5f); // one point is at the top

    Shape& From(Vec2 point) { return Add(Step::From, {point}); }
    Shape& To(Vec2 point) { return Add(Step::To, {point}); }
    Shape& Curve(Vec2 leave, Vec2 arrive, Vec2 end) { return Add(Step::Curve, {leave, arrive, end}); }
    Shape& Arc(Vec2 center, float radius, float from, float to); // in degrees, clockwise from the right
    Shape& Close() { return Add(Step::Close, {}); }
    Shape& And(const Shape& other);
    bool IsEmpty() const { return m_steps.empty(); }

private:
    friend class Canvas;
    enum class Step : unsigned char
    {
        From,
        To,
        Curve,
        Arc,
        Close
    };
    Shape& Add(Step step, std::initializer_list<Vec2> points);
    std::vector<Step> m_steps;
    std::vector<Vec2> m_points;
};

// A colour or a gradient: from top to bottom, or from the centre outwards.
class Paint
{
public:
    Paint(const Color& color) : m_colors{color} {}
    static Paint Down(std::initializer_list<Color> colors) { return {Flow::Down, colors}; }
    static Paint Outwards(std::initializer_list<Color> colors) { return {Flow::Outwards, colors}; }

private:
    friend class Canvas;
    enum class Flow : unsigned char
    {
        None,
        Down,
        Outwards
    };
    Paint(Flow flow, std::initializer_list<Color> colors) : m_flow(flow), m_colors(colors) {}
    Flow m_flow = Flow::None;
    std::vector<Color> m_colors;
};

// What it has drawn is complete when the canvas is destroyed.
class Canvas
{
public:
    // Scale: pixels per unit.
    explicit Canvas(Picture& target, float scale = 1);
    ~Canvas();
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    // Restores position, rotation, scale and clip at the end of the scope:  const auto kept = canvas.Keep();
    class [[nodiscard]] Kept
    {
    public:
        explicit Kept(Canvas& canvas);
        ~Kept();
        Kept(const Kept&) = delete;

    private:
        _cairo* m_context;
    };
    Kept Keep() { return Kept(*this); }

    void Move(Vec2 by);
    void Scale(Vec2 by);
    void Turn(float degrees);                    // in degrees, clockwise
    void Transform(Vec2 x, Vec2 y, Vec2 origin); // images of the vectors (1, 0) and (0, 1) and of the point (0, 0)
    void Clip(const Shape& shape);
    void Clip(const Rect& rect) { Clip(Shape::Box(rect)); }

    void Fill(const Shape& shape, const Paint& paint);
    void Fill(const Rect& rect, const Paint& paint) { Fill(Shape::Box(rect), paint); }
    void Outline(const Shape& shape, const Paint& paint, float width);
    // Draws the blurred shadow of a shape. `softness` is the width of the blur in units.
    void Shadow(const Shape& shape, const Color& color, float softness);
    void Clear(const Color& color = kClear); // replaces everything inside the clip

    void Draw(const Picture& picture, const Rect& to, float alpha = 1);
    void Draw(const PictureRef& picture, const Rect& to, float alpha = 1); // faster for large pictures that are turned
    // Copies the pixels without scaling, whatever the canvas's scale. This is the fastest way to draw a prepared picture.
    void Copy(const PictureRef& picture, Vec2 corner, float alpha = 1);
    // Draws a part of a picture, given in its pixels.
    void Draw(const Picture& picture, const Rect& from, const Rect& to, float alpha = 1);
    // Draws a picture with a frame: the corners keep their size, the edges and the centre are stretched. The border is in
    // pixels of the picture: left, top, right, bottom.
    void DrawFramed(const Picture& picture, const Vec4& border, const Rect& to);

    // Draws with a gradient from transparent to opaque between two points, which must be on a horizontal or vertical line.
    template <class Draw>
    void Faded(Vec2 clear, Vec2 whole, const Draw& draw)
    {
        BeginFaded();
        draw();
        EndFaded(clear, whole);
    }

    // Calls a function for each row of pixels in a rectangle, on all processors at once. The rectangle is in pixels, and
    // positions are relative to its corner. Clipped pixels are left out.
    //     canvas.Change(all, [](std::uint32_t* pixels, int x, int y, int count) { ... });
    using Row = std::function<void(std::uint32_t* pixels, int x, int y, int count)>;
    void Change(const Rect& rect, Row row);
    // Like Change, but done together with what is drawn next, so that each part of the picture is loaded into the processor's
    // cache only once. The function must own what it uses.
    void ChangeLater(const Rect& rect, Row row);

    // Parts of the picture that something opaque will cover. Change, Copy, and Draw for large pictures that are turned leave
    // them out.
    void SetCovered(std::vector<Rect> covered) { m_covered = std::make_shared<const std::vector<Rect>>(std::move(covered)); }
    const std::vector<Rect>& Covered() const { return *m_covered; }

    float PixelsPerUnit() const;
    _cairo* Context()
    {
        Finish();
        return m_context;
    }

private:
    void BeginFaded();
    void EndFaded(Vec2 clear, Vec2 whole);
    bool DrawTurned(const PictureRef& picture, const Rect& to, float alpha);
    void Trace(const Shape& shape);
    void Use(const Paint& paint, const Rect& extent);
    void Finish(); // makes all changes that wait; called before anything else is drawn

    struct Later
    {
        int left, top, right, bottom; // in pixels of the surface
        int x, y;                     // the corner of the rectangle, which may be outside
        std::shared_ptr<const std::vector<Rect>> covered;
        Row row;
    };
    _cairo* m_context;
    std::shared_ptr<const std::vector<Rect>> m_covered = std::make_shared<const std::vector<Rect>>();
    std::vector<Later> m_later;
};

} // namespace kelmor
