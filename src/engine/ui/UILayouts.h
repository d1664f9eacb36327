#pragma once

#include "engine/ui/UIView.h"

namespace kelmor
{

enum class Axis
{
    Horizontal,
    Vertical
};

// Arranges its children in cells of equal size. The centre of a cell is at (column x width, -row x height).
class UIGrid : public UILayout
{
    COMPONENT(UIGrid)

    Vec2 cell{100, 100};
    Axis direction = Axis::Horizontal; // whether the next cell is to the right or below
    int perLine = 0;                   // cells in a line; 0: all
    bool skipHidden = true;

    enum class Order
    {
        AsChildren,
        ByName,
        Custom
    };
    Order order = Order::AsChildren;
    bool (*before)(const Object& a, const Object& b) = nullptr; // for Order::Custom; equal objects keep their order

    void Layout() override;
    // The children in their displayed order.
    std::vector<Object*> Cells() const;
    Event<> onLaidOut;

protected:
    void Enabled() override { LayoutLater(); }
};

// Like a grid, but each column is as wide and each row as high as its largest visible child. Begins at the top left.
class UITable : public UILayout
{
    COMPONENT(UITable)

    int columns = 0;    // 0: a single row
    Vec2 padding{0, 0}; // on each side of a cell
    bool skipHidden = true;

    void Layout() override;
    Event<> onLaidOut;

protected:
    void Enabled() override { LayoutLater(); }
};

} // namespace kelmor
