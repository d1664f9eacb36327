#pragma once

#include "engine/Template.h"
#include "engine/ui/UILayouts.h"
#include "engine/ui/UIScrollView.h"

// Lists to choose from by a tap, which brings the chosen one into the middle.
namespace kelmor
{

// What was tapped, told upwards by its button.
inline Message<Ref<Object>> OnSelectorItemClick_{"OnSelectorItemClick"};

// On each thing that can be chosen.
class UISelectorClick : public UIButton
{
    COMPONENT(UISelectorClick)
    bool centerOnClick = true;
    void SetFocus();

private:
    void Tapped() override;
    void Draw(Canvas&, const Rect&) const override {} // its content shows
};

// Puts whatever it is given into buttons, side by side.
class UISelectorGrid : public UIGrid
{
    COMPONENT(UISelectorGrid)
    bool centerOnClick = true;
    bool adjustMaxLine = false; // as many beside each other as the view is wide
    Event<Object&> onItemSelected;

    void AddItem(Object& content);
    void SetFocus(const Object& content); // as a tap does
    void Clear();
    void Layout() override;

private:
    void OnSelectorItemClick(const Ref<Object>& button);
};

// A ring of a few slots that scrolls without end. A slot's number may be below 0 or beyond the data: IndexWrap leads it back.
class UISelectorWheel : public UIWrapContent
{
    COMPONENT(UISelectorWheel)
    Event<Object&> onItemSelected;
    static int IndexWrap(int index, int count);

private:
    void OnSelectorItemClick(const Ref<Object>& button);
};

} // namespace kelmor
