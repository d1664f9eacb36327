#pragma once

#include "engine/ui/UIRoot.h"

namespace kelmor
{

// What there is to see and to touch, and whether any of it has changed since the last drawing.
class UIView
{
public:
    struct Shown
    {
        UIWidget* widget;
        UIPanel* panel; // null: directly below the root
        UIRoot* root;
    };
    // All active widgets below a root, from back to front: by root, panel depth, widget depth, place in the tree.
    // Valid until the next change of the tree.
    static const std::vector<Shown>& All();

    // Another number whenever the next picture of the screen would be another one.
    static std::uint64_t Changes();
    static void OrderChanged(); // a depth, a panel, a root
    static void LookChanged();  // an alpha, a clip region, a widget's picture
    // The part of the root's units in which this widget can be seen: its panels' clip regions together.
    static Box VisibleBox(const UIWidget& widget);

    // Calls the method before the next drawing: for what is done once, however many changes a frame brings. Who asks
    // keeps a mark of having asked.
    static void BeforeDrawing(Component& component, const Method<>& method);
    // Calls Layout() once before the next drawing, however often it is asked for.
    static void LayoutLater(class UILayout& layout);
    static void LayoutNow();
    static void Follow(UIWidget& widget, bool eachFrame); // its anchors
};

// Whatever places its children: grids, tables, generated layouts.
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
