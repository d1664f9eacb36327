#include "engine/ui/UILayouts.h"

namespace kelmor
{
namespace
{
std::vector<Object*> ShownChildren(const Object& parent, bool skipHidden)
{
    std::vector<Object*> children;
    for (Object* child : parent.Children())
        if (!child->IsDestroying() && (!skipHidden || child->IsActiveSelf())) children.push_back(child);
    return children;
}
} // namespace

void UIGrid::Describe(Type<Self>& type)
{
    type.Fields<&Self::cell, &Self::direction, &Self::perLine, &Self::skipHidden, &Self::order>();
}

std::vector<Object*> UIGrid::Cells() const
{
    std::vector<Object*> cells = ShownChildren(GetObject(), skipHidden);
    if (order == Order::ByName)
        std::stable_sort(cells.begin(), cells.end(), [](const Object* a, const Object* b) { return a->Name() < b->Name(); });
    else if (order == Order::Custom && before)
        std::stable_sort(cells.begin(), cells.end(), [this](const Object* a, const Object* b) { return before(*a, *b); });
    return cells;
}

void UIGrid::Layout()
{
    int place = 0, line = 0;
    for (Object* child : Cells()) {
        if (perLine > 0 && place >= perLine) {
            place = 0;
            ++line;
        }
        const int column = direction == Axis::Horizontal ? place : line;
        const int row = direction == Axis::Horizontal ? line : place;
        child->SetLocalPosition(
            {static_cast<float>(column) * cell.x, static_cast<float>(-row) * cell.y, child->LocalPosition().z});
        ++place;
    }
    onLaidOut();
}

void UITable::Describe(Type<Self>& type) { type.Fields<&Self::columns, &Self::padding, &Self::skipHidden>(); }

void UITable::Layout()
{
    const std::vector<Object*> children = ShownChildren(GetObject(), skipHidden);
    const std::size_t across = columns > 0 ? static_cast<std::size_t>(columns) : std::max<std::size_t>(children.size(), 1);
    std::vector<Box> bounds;
    std::vector<float> widths(across, 0), heights(children.size() / across + 1, 0);
    for (std::size_t i = 0; i < children.size(); ++i) {
        bounds.push_back(WidgetBounds(*children[i], *children[i], !skipHidden));
        const Vec2 size = bounds[i].Size() * Vec2(children[i]->LocalScale());
        widths[i % across] = std::max(widths[i % across], size.x + 2 * padding.x);
        heights[i / across] = std::max(heights[i / across], size.y + 2 * padding.y);
    }
    Vec2 corner{0, 0};
    for (std::size_t i = 0; i < children.size(); ++i) {
        if (i && i % across == 0) corner = {0, corner.y - heights[i / across - 1]};
        Object& child = *children[i];
        const Vec2 start = bounds[i].IsEmpty() ? Vec2(0) : Vec2(bounds[i].left, bounds[i].top) * Vec2(child.LocalScale());
        const Vec2 place = corner + Vec2(padding.x, -padding.y) - start;
        child.SetLocalPosition({place, child.LocalPosition().z});
        corner.x += widths[i % across];
    }
    onLaidOut();
}

} // namespace kelmor
