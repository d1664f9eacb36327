#pragma once

#include "engine/ui/UIWidget.h"

namespace kelmor
{

// A list with what belongs to it, such as tabs and heads: it arranges them in the height that it gets.
struct IFitsHeight
{
    virtual ~IFitsHeight() = default;
    virtual float HeightNow() const = 0;
    virtual float HeightWanted() const = 0; // below 0: it isn't known yet
    virtual void FitHeight(float height) = 0;
};

// The card of a dialog with a list: as high as its rows need. The layout says how high it may be; what stands above the
// list comes down, what stands below it comes up.
//     card
//         [UISurface]
//             size: 1390 860
//             surface: Panel
//         [UICardOfList]
//             list: fights
// While it is open it only grows: tabs stay under the finger.
class UICardOfList : public Component
{
    COMPONENT(UICardOfList)
    Ref<Object> list; // of rows, or an IFitsHeight
    float least = 200;

protected:
    void Disabled() override;
    void LateUpdate() override;

private:
    void Grow(float by, float middle); // of the list, seen from its object
    float m_most = 0;                  // height that the layout gives to the list
    float m_shown = 0;                 // that it has needed since the dialog opened
};

} // namespace kelmor
