#pragma once

#include "engine/ui/UIRoot.h"

namespace kelmor
{

// Lists the visible widgets and tracks whether anything has changed since the last drawing.
class UIView
{
public:
    struct Shown
    {
        UIWidget* widget;
        UIPanel* panel; // null if the widget is directly below the root
        UIRoot* root;
    };
    // Returns all active widgets below a root, from back to front: sorted by root, panel depth, widget depth and position in
    // the tree. Valid until the tree changes.
    static const std::vector<Shown>& All();

    // Returns a number that changes whenever the screen would look different.
    static std::uint64_t Changes();
    static void OrderChanged(); // call this when a depth, a panel or a root has changed
    static void LookChanged();  // call this when an alpha, a clip region or a widget's picture has changed
    // Returns the part of the screen in which the widget can be seen, in units of the root: the intersection of its panels'
    // clip regions.
    static Box VisibleBox(const UIWidget& widget);

    // Calls a method once before the next drawing. For updates that are needed only once after several changes. The caller must
    // remember that it has already asked.
    static void BeforeDrawing(Component& component, const Method<>& method);
    // Calls Layout() before the next drawing. Several calls in a frame cause only one.
    static void LayoutLater(class UILayout& layout);
    static void LayoutNow();
    static void Follow(UIWidget& widget); // updates the widget's anchors in each frame
};

// Base of everything that arranges its children: grids, tables, generated layouts.
class UILayout : public Component
{
    PLAIN_COMPONENT(UILayout)
    virtual void Layout() = 0;
    void LayoutLater() { UIView::LayoutLater(*this); }

private:
    friend class UIView;
    void LayoutNow();
    bool m_isQueued = false;
};

} // namespace kelmor
