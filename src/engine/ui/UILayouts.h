#pragma once

#include "engine/ui/UIView.h"

namespace kelmor
{

enum class Axis
{
    Horizontal,
    Vertical
};

// Cells of one size: cell n is centred at (column x width, -row x height).
class UIGrid : public UILayout
{
    COMPONENT(UIGrid)

    Vec2 cell{100, 100};
    Axis direction = Axis::Horizontal; // the next cell is beside the last one, or below it
    int perLine = 0;                             // 0: one line
    bool skipHidden = true;

    enum class Order
    {
        AsChildren,
        ByName,
        Custom
    };
    Order order = Order::AsChildren;
    bool (*before)(const Object& a, const Object& b) = nullptr; // for Custom; equal ones keep their order

    void Layout() override;
    // The children in the order in which they lie.
    std::vector<Object*> Cells() const;
    Event<> onLaidOut;

protected:
    void Enabled() override { LayoutLater(); }
};

// As a grid, but each column as wide and each line as high as its largest shown child; from the top left.
class UITable : public UILayout
{
    COMPONENT(UITable)

    int columns = 0;    // 0: one line
    Vec2 padding{0, 0}; // on each side of a cell
    bool skipHidden = true;

    void Layout() override;
    Event<> onLaidOut;

protected:
    void Enabled() override { LayoutLater(); }
};

} // namespace kelmor
