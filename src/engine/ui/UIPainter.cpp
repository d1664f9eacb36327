#include "engine/ui/UIPainter.h"

#include "engine/Log.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Fonts.h"
#include "engine/ui/UIView.h"

#include <cmath>

namespace kelmor
{

std::uint64_t UIPainter::Changes() { return UIView::Changes() + static_cast<std::uint64_t>(Fonts::Edition()); }

const Picture* UIPainter::Paint(const UIWidget& widget, float scale)
{
    UIWidget::Painted& painted = widget.m_painted;
    const std::uint32_t looks = widget.m_looks + static_cast<std::uint32_t>(Fonts::Edition());
    if (painted.looks == looks && painted.scale == scale) return painted.picture.get();
    const float spill = widget.Spill();
    const Vec2 size = (widget.Size() + Vec2(2 * spill)) * scale;
    const auto picture = std::make_shared<Picture>(static_cast<int>(std::ceil(size.x)), static_cast<int>(std::ceil(size.y)));
    try {
        Canvas canvas(*picture, scale);
        canvas.Move(Vec2(spill));
        widget.Draw(canvas, {0, 0, widget.Width(), widget.Height()});
    } catch (...) {
        LogFailure(widget.Who() + ", drawing");
    }
    painted = {picture, looks, scale};
    return painted.picture.get();
}

void UIPainter::Draw(Picture& target)
{
    Canvas canvas(target);
    for (const UIView::Shown& shown : UIView::All()) {
        const UIWidget& widget = *shown.widget;
        if (!shown.root->IsDrawn() || widget.Size() == Vec2(0)) continue;
        const float alpha = widget.FinalAlpha();
        if (alpha <= 0) continue;
        const Box visible = UIView::VisibleBox(widget);
        if (visible.Width() <= 0 || visible.Height() <= 0) continue;

        // From the widget's units, y upwards round its pivot, to the picture's pixels, y downwards.
        const float scale = static_cast<float>(target.Height()) / shown.root->ActiveHeight();
        const Matrix toRoot = glm::inverse(shown.root->GetObject().ToWorld()) * widget.GetObject().ToWorld();
        const auto pixel = [&](Vec2 point) {
            return Vec2(static_cast<float>(target.Width()) / 2 + point.x * scale,
                        static_cast<float>(target.Height()) / 2 - point.y * scale);
        };
        const auto place = [&](Vec2 point) { return pixel(Vec2(toRoot * Vec4(point, 0, 1))); };

        const auto kept = canvas.Keep();
        if (shown.panel) {
            const Vec2 low = pixel({visible.left, visible.top}), high = pixel({visible.right, visible.bottom});
            const float spill = shown.panel->IsClipping() ? 0 : widget.Spill() * scale;
            canvas.Clip(Rect::Between(low, high).Grown(spill));
        }
        const Box box = widget.LocalBox().Grown(widget.Spill());
        const Vec2 corner = place({box.left, box.top});
        const Picture* picture = Paint(widget, scale);
        canvas.Transform((place({box.right, box.top}) - corner) / box.Width(),
                         (place({box.left, box.bottom}) - corner) / box.Height(), corner);
        canvas.Draw(*picture,
                    {0, 0, static_cast<float>(picture->Width()) / scale, static_cast<float>(picture->Height()) / scale}, alpha);
    }
}

} // namespace kelmor
