#include "engine/ui/UIPainter.h"

#include "engine/Guard.h"
#include "engine/Log.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Fonts.h"
#include "engine/draw/Texture.h"
#include "engine/ui/UIView.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <optional>
#include <span>
#include <utility>

namespace kelmor
{

namespace
{
// Changes when fonts or pictures have been loaded. All widgets must then be drawn again.
std::uint32_t Arrivals() { return static_cast<std::uint32_t>(Fonts::Edition() + Atlas::Edition()); }

// Returns the opaque part around the middle of a picture, without edges and round corners. Empty if it is small.
Rect OpaquePart(const Picture& picture)
{
    constexpr int kLeast = 128;
    if (picture.Width() < kLeast || picture.Height() < kLeast) return {};
    const auto isOpaque = [&](int x, int y) { return picture.Row(y)[x] >> 24 == 255; };
    const int middle = picture.Height() / 2;
    int left = picture.Width() / 2, right = left;
    while (left > 0 && isOpaque(left - 1, middle)) --left;
    while (right < picture.Width() && isOpaque(right, middle)) ++right;
    const auto isWhole = [&](int y) {
        return std::all_of(picture.Row(y) + left, picture.Row(y) + right,
                           [](std::uint32_t pixel) { return pixel >> 24 == 255; });
    };
    int top = middle, bottom = middle;
    while (top > 0 && isWhole(top - 1)) --top;
    while (bottom < picture.Height() && isWhole(bottom)) ++bottom;
    if (right - left < kLeast || bottom - top < kLeast) return {};
    return Rect::Between({left, top}, {right, bottom});
}

// Converts from a root's units to pixels.
class Sight
{
public:
    explicit Sight(Vec2 size) : m_size(size) {}
    void Use(const UIRoot& root)
    {
        if (m_root == &root) return;
        m_root = &root;
        m_toRoot = glm::inverse(root.GetObject().ToWorld());
        m_scale = m_size.y / root.ActiveHeight();
    }
    const Matrix& ToRoot() const { return m_toRoot; }
    Vec2 Pixel(Vec2 point) const { return m_size / 2.0f + Vec2(point.x, -point.y) * m_scale; }
    float Scale() const { return m_scale; }

private:
    const Vec2 m_size;
    const UIRoot* m_root = nullptr;
    Matrix m_toRoot{1};
    float m_scale = 1;
};

// Where a widget's picture is, and its axes in pixels.
struct Spot
{
    Spot(const UIWidget& widget, float spill, const Sight& sight) : seen(sight.ToRoot() * widget.GetObject().ToWorld())
    {
        across = Vec2(seen[0]) * Vec2(sight.Scale(), -sight.Scale());
        up = Vec2(seen[1]) * Vec2(sight.Scale(), -sight.Scale());
        scale = std::round(glm::length(across) * 4096) / 4096;
        const Box box = widget.LocalBox().Grown(spill);
        corner = sight.Pixel(Vec2(seen * Vec4(box.left, box.top, 0, 1)));
    }
    // Without rotation or stretching, pixels can be copied, so letters stay sharp.
    bool IsPlain() const
    {
        return across.x > 0 && std::abs(across.y) < 1e-3f && std::abs(up.x) < 1e-3f && std::abs(up.y + scale) < 1e-3f;
    }

    Matrix seen; // from the widget's units, with y up from its pivot, to the root's
    Vec2 across, up, corner;
    float scale; // stays the same while a widget turns
};
} // namespace

std::uint64_t UIPainter::Changes() { return UIView::Changes() + Arrivals(); }

PictureRef UIPainter::Paint(const UIWidget& widget, float scale)
{
    UIWidget::Painted& painted = widget.m_painted;
    const std::uint32_t looks = widget.m_looks + Arrivals();
    // While a widget grows or shrinks, its picture is stretched. It is drawn again when the size no longer changes, or if the
    // picture is much too small.
    const bool isResting = std::exchange(painted.wanted, scale) == scale || !painted.picture || scale > painted.scale * 3;
    if (painted.looks == looks && painted.picture && painted.scale != scale && !isResting) UIView::LookChanged();
    if (painted.looks == looks && painted.picture && (painted.scale == scale || !isResting)) return painted.picture;
    const float spill = widget.Spill();
    const Vec2 size = (widget.Size() + Vec2(2 * spill)) * scale;
    if (const PictureRef finished = widget.Finished(size)) {
        painted = {finished, looks, scale, scale, OpaquePart(*finished)};
        return finished;
    }
    const auto picture = std::make_shared<Picture>(static_cast<int>(std::ceil(size.x)), static_cast<int>(std::ceil(size.y)));
    try {
        Canvas canvas(*picture, scale);
        canvas.Move(Vec2(spill));
        widget.Draw(canvas, {0, 0, widget.Width(), widget.Height()});
    } catch (...) {
        LogFailure(widget.Who() + ", drawing");
    }
    painted = {picture, looks, scale, scale, OpaquePart(*picture)};
    return painted.picture;
}

std::vector<TextBlock::Shown> UIPainter::TextsOf(const UIWidget& widget)
{
    std::vector<TextBlock::Shown> texts;
    TextBlock::s_told = &texts;
    const Guard restore = [] { TextBlock::s_told = nullptr; };
    Picture nothing(1, 1);
    Canvas canvas(nothing);
    widget.Draw(canvas, {0, 0, widget.Width(), widget.Height()});
    return texts;
}

std::size_t UIPainter::FirstSeen(float share)
{
    const auto& all = UIView::All();
    for (std::size_t first = all.size(); first > 0; --first) {
        const UIView::Shown& shown = all[first - 1];
        if (shown.widget->Hides() < share || !shown.root->IsDrawn() || shown.widget->FinalAlpha() < 1) continue;
        const Box seen = UIView::VisibleBox(*shown.widget), screen = shown.root->ScreenBox();
        if (seen.Width() > screen.Width() - 0.5f && seen.Height() > screen.Height() - 0.5f) return first;
    }
    return 0;
}

namespace
{
// The faded edge of a scroll view, as a band in units of the root, and the direction of the fade.
struct SoftEdge
{
    Box band;
    Vec2 hidden, shown;
};

std::vector<SoftEdge> SoftEdges(const UIWidget& widget, const Matrix& toRoot, const Box& visible)
{
    std::vector<SoftEdge> edges;
    for (const Object* object = &widget.GetObject(); object; object = object->Parent()) {
        const auto* panel = object->Get<UIPanel>();
        if (!panel || !panel->IsClipping() || panel->Fade() == Vec4(0)) continue;
        const Box clip = panel->FinalClip().Through(toRoot * object->ToWorld());
        const auto add = [&](float width, Box band, Vec2 hidden, Vec2 shown) {
            band = band.Common(visible);
            if (width > 0 && band.Width() > 0 && band.Height() > 0) edges.push_back({band, hidden, shown});
        };
        const Vec4 fade = panel->Fade();
        add(fade.x, {clip.left, clip.bottom, clip.left + fade.x, clip.top}, {clip.left, 0}, {clip.left + fade.x, 0});
        add(fade.y, {clip.left, clip.bottom, clip.right, clip.bottom + fade.y}, {0, clip.bottom}, {0, clip.bottom + fade.y});
        add(fade.z, {clip.right - fade.z, clip.bottom, clip.right, clip.top}, {clip.right, 0}, {clip.right - fade.z, 0});
        add(fade.w, {clip.left, clip.top - fade.w, clip.right, clip.top}, {0, clip.top}, {0, clip.top - fade.w});
    }
    return edges;
}
} // namespace

std::vector<UIPainter::Cover> UIPainter::Covers(const Picture& target)
{
    std::vector<Cover> covers;
    Sight sight(Vec2(target.Width(), target.Height()));
    const auto& all = UIView::All();
    for (std::size_t place = 0; place < all.size(); ++place) {
        const UIView::Shown& shown = all[place];
        const UIWidget& widget = *shown.widget;
        const UIWidget::Painted& painted = widget.m_painted;
        if (painted.opaque.IsEmpty() || painted.looks != widget.m_looks + Arrivals() || !shown.root->IsDrawn() ||
            widget.FinalAlpha() < 1)
            continue;
        sight.Use(*shown.root);
        const Spot spot(widget, widget.Spill(), sight);
        const Box visible = UIView::VisibleBox(widget);
        if (spot.scale != painted.scale || !spot.IsPlain() || !SoftEdges(widget, sight.ToRoot(), visible).empty()) continue;
        const Rect whole = painted.opaque.Moved(spot.corner);
        const Vec2 low = glm::max(whole.Position(), sight.Pixel({visible.left, visible.top})),
                   high = glm::min({whole.Right(), whole.Bottom()}, sight.Pixel({visible.right, visible.bottom}));
        // Pictures are copied to whole pixels.
        if (const Rect part = Rect::Between(low, high).Grown(-1); !part.IsEmpty()) covers.push_back({place, part});
    }
    return covers;
}

std::vector<Rect> UIPainter::PartsOf(const std::vector<Cover>& covers)
{
    std::vector<Rect> parts;
    for (const Cover& cover : covers) parts.push_back(cover.part);
    return parts;
}

void UIPainter::Draw(Canvas& canvas, const Picture& target)
{
    Sight sight(Vec2(target.Width(), target.Height()));
    const auto& all = UIView::All();
    const std::size_t first = std::max<std::size_t>(FirstSeen(), 1) - 1;
    std::vector<Cover> covers = Covers(target);
    canvas.SetCovered(PartsOf(covers));
    for (std::size_t place = first; place < all.size(); ++place) {
        const UIView::Shown& shown = all[place];
        const UIWidget& widget = *shown.widget;
        if (std::erase_if(covers, [&](const Cover& cover) { return cover.widget <= place; }) > 0)
            canvas.SetCovered(PartsOf(covers));
        if (!shown.root->IsDrawn() || widget.Size() == Vec2(0)) continue;
        const float alpha = widget.FinalAlpha();
        if (alpha <= 0) continue;
        const Box visible = UIView::VisibleBox(widget);
        if (visible.Width() <= 0 || visible.Height() <= 0) continue;
        sight.Use(*shown.root);
        const Spot spot(widget, widget.Spill(), sight);
        if (spot.scale < 1e-3f) continue;

        // Clips only the sides that a panel cuts off, because the shadow may extend beyond the others. The screen's edges need
        // no clip; it would only make drawing slower.
        std::optional<Canvas::Kept> kept;
        const Box whole = widget.LocalBox().Through(spot.seen).Common(shown.root->ScreenBox());
        const auto side = [spill = widget.Spill()](float cut, float edge, float out) {
            return std::abs(cut - edge) < 0.25f ? edge + out * spill : cut;
        };
        const Box extent{side(visible.left, whole.left, -1), side(visible.bottom, whole.bottom, -1),
                         side(visible.right, whole.right, 1), side(visible.top, whole.top, 1)};
        if (visible.Width() < whole.Width() - 0.5f || visible.Height() < whole.Height() - 0.5f) {
            kept.emplace(canvas);
            canvas.Clip(Rect::Between(sight.Pixel({extent.left, extent.top}), sight.Pixel({extent.right, extent.bottom})));
        }
        const PictureRef picture = Paint(widget, spot.scale * widget.Fineness());
        const bool isPlain = widget.m_painted.scale == spot.scale && spot.IsPlain();
        const auto draw = [&] {
            if (isPlain) return canvas.Copy(picture, spot.corner, alpha);
            const auto place = canvas.Keep();
            canvas.Transform(spot.across, -spot.up, spot.corner);
            const float drawn = widget.m_painted.scale;
            canvas.Draw(picture,
                        {0, 0, static_cast<float>(picture->Width()) / drawn, static_cast<float>(picture->Height()) / drawn},
                        alpha);
        };
        const std::vector<SoftEdge> edges = SoftEdges(widget, sight.ToRoot(), extent);
        if (edges.empty()) {
            draw();
            continue;
        }
        // Rounded to whole pixels to avoid visible seams.
        const auto clip = [&](const Box& box) {
            canvas.Clip(
                Rect::Between(glm::round(sight.Pixel({box.left, box.top})), glm::round(sight.Pixel({box.right, box.bottom}))));
        };
        Box inner = extent;
        for (const SoftEdge& edge : edges) {
            const auto part = canvas.Keep();
            clip(edge.band);
            canvas.Faded(sight.Pixel(edge.hidden), sight.Pixel(edge.shown), draw);
            if (edge.hidden.x < edge.shown.x) inner.left = std::max(inner.left, edge.shown.x);
            if (edge.hidden.x > edge.shown.x) inner.right = std::min(inner.right, edge.shown.x);
            if (edge.hidden.y < edge.shown.y) inner.bottom = std::max(inner.bottom, edge.shown.y);
            if (edge.hidden.y > edge.shown.y) inner.top = std::min(inner.top, edge.shown.y);
        }
        if (inner.Width() <= 0 || inner.Height() <= 0) continue;
        const auto part = canvas.Keep();
        clip(inner);
        draw();
    }
}

} // namespace kelmor
