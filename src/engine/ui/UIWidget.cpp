#include "engine/ui/UIWidget.h"

#include "engine/draw/Theme.h"
#include "engine/ui/UIParticles.h"
#include "engine/ui/UIView.h"

namespace kelmor
{

void UIWidget::Describe(Type<Self>& type)
{
    type.Fields<&Self::m_size, &Self::m_pivot, &Self::m_depth, &Self::m_color, &Self::m_alpha, &Self::m_touchable>();
}

void UIWidget::FieldsSet()
{
    Changed();
    SizeChanged();
}

Vec2 PivotShare(Pivot pivot)
{
    const int place = static_cast<int>(pivot);
    return {static_cast<float>(place % 3) / 2, 1 - static_cast<float>(place / 3) / 2};
}

Box UIWidget::TouchBox() const
{
    const Box box = LocalBox();
    const Vec2 lacking = glm::max(Vec2(theme::kThumb) - box.Size(), Vec2(0)) / 2.0f;
    return {box.left - lacking.x, box.bottom - lacking.y, box.right + lacking.x, box.top + lacking.y};
}

void UIWidget::SetSize(Vec2 size)
{
    if (size == m_size) return;
    m_size = size;
    Changed();
    SizeChanged();
}

void UIWidget::SetPivot(Pivot pivot)
{
    const Vec2 by = (PivotShare(pivot) - PivotShare(m_pivot)) * m_size;
    m_pivot = pivot;
    GetObject().SetLocalPosition(GetObject().LocalPosition() + Vec3(by, 0));
}

Box UIWidget::LocalBox() const
{
    const Vec2 corner = -PivotShare(m_pivot) * m_size;
    return {corner.x, corner.y, corner.x + m_size.x, corner.y + m_size.y};
}

void UIWidget::SetDepth(int depth)
{
    if (depth == m_depth) return;
    m_depth = depth;
    UIView::OrderChanged();
}

void UIWidget::SetTint(const Color& color)
{
    if (color == m_color) return;
    m_color = color;
    Changed();
}

void UIWidget::SetAlpha(float alpha)
{
    if (alpha == m_alpha) return;
    m_alpha = alpha;
    UIView::LookChanged();
}

float UIWidget::FinalAlpha() const
{
    float alpha = 1;
    for (const Object* object = &GetObject(); object; object = object->Parent())
        for (const Component* component : object->Components()) {
            if (const auto* widget = dynamic_cast<const UIWidget*>(component))
                alpha *= widget->m_alpha;
            else if (const auto* panel = dynamic_cast<const UIPanel*>(component))
                alpha *= panel->Alpha();
        }
    return alpha;
}

void UIWidget::Changed()
{
    ++m_looks;
    UIView::LookChanged();
}

void UIWidget::Enabled()
{
    UIView::OrderChanged();
    if (m_ties) UpdateAnchors();
}
void UIWidget::Disabled()
{
    UIView::OrderChanged();
    m_painted = {}; // frees the memory, because a hundred hidden screens would need a gigabyte
}

// ---- anchors

void UIWidget::Anchor(Edge edge, Object& target, float share, float offset)
{
    if (!m_ties) m_ties = std::make_unique<std::array<Tie, 4>>();
    (*m_ties)[static_cast<std::size_t>(edge)] = {target, share, offset};
}

void UIWidget::UpdateAnchorsEachFrame() { UIView::Follow(*this); }

void UIWidget::UpdateAnchors()
{
    const Object* parent = GetObject().Parent();
    if (!m_ties || !parent) return;
    const Matrix toParent = glm::inverse(parent->ToWorld());
    const Vec3 place = GetObject().LocalPosition();
    Box box = LocalBox().Moved(Vec2(place));
    const auto tied = [&](Edge edge, float& value) {
        const Tie& tie = (*m_ties)[static_cast<std::size_t>(edge)];
        const Object* target = tie.target.Get();
        if (!target) return;
        Box area;
        if (const auto* widget = target->Get<UIWidget>())
            area = widget->LocalBox();
        else if (const auto* panel = target->Get<UIPanel>(); panel && panel->IsClipping())
            area = panel->FinalClip();
        else if (const UIRoot* root = UIRoot::Above(*target))
            area = root->ScreenBox().Through(glm::inverse(target->ToWorld()) * root->GetObject().ToWorld());
        area = area.Through(toParent * target->ToWorld());
        const bool across = edge == Edge::Left || edge == Edge::Right;
        value = (across ? area.left + area.Width() * tie.share : area.bottom + area.Height() * tie.share) + tie.offset;
    };
    tied(Edge::Left, box.left);
    tied(Edge::Right, box.right);
    tied(Edge::Bottom, box.bottom);
    tied(Edge::Top, box.top);
    SetSize({std::max(box.right - box.left, 0.0f), std::max(box.top - box.bottom, 0.0f)});
    const Vec2 pivot = Vec2(box.left, box.bottom) + PivotShare(m_pivot) * m_size;
    if (pivot != Vec2(place)) GetObject().SetLocalPosition(Vec3(pivot, place.z));
}

// ---- trees of widgets

Box WidgetBounds(const Object& tree, const Object& relativeTo, bool withInactive)
{
    Box bounds;
    const Matrix toTarget = glm::inverse(relativeTo.ToWorld());
    tree.Walk([&](const Object& object) {
        if (!withInactive && !object.IsActive()) return false;
        if (object.Get<UIParticles>()) return false; // effects on a widget don't count as part of it
        for (Component* component : object.Components())
            if (const auto* widget = dynamic_cast<const UIWidget*>(component);
                widget && (withInactive || widget->IsEnabled()) && widget->Size() != Vec2(0))
                bounds.Include(widget->LocalBox().Through(toTarget * object.ToWorld()));
        return true;
    });
    return bounds;
}

int NextWidgetDepth(const Object& tree)
{
    int depth = -1;
    for (const UIWidget* widget : tree.GetAllBelow<UIWidget>(true)) depth = std::max(depth, widget->Depth());
    return depth + 1;
}

} // namespace kelmor
