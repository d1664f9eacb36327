#pragma once

#include "engine/ui/UIWidget.h"

namespace kelmor
{

// A list with tabs or headings that arranges itself in a given height.
struct IFitsHeight
{
    virtual ~IFitsHeight() = default;
    virtual float HeightNow() const = 0;
    virtual float HeightWanted() const = 0; // negative if it isn't known yet
    virtual void FitHeight(float height) = 0;
};

// Makes a dialog's card as high as its list needs. The template defines the maximum height; parts above and below the list are
// moved accordingly.
//     card
//         [UISurface]
//             size: 1390 860
//             surface: Panel
//         [UICardOfList]
//             list: fights
// While the dialog is open, the card only grows, so that tabs don't move away.
class UICardOfList : public Component
{
    COMPONENT(UICardOfList)
    Ref<Object> list; // a list of rows, or an IFitsHeight
    float least = 200;

protected:
    void Disabled() override;
    void LateUpdate() override;

private:
    void Grow(float by, float middle); // the list's middle, relative to its object
    float m_most = 0;                  // the list's height in the template
    float m_shown = 0;                 // greatest height needed since the dialog was opened
};

} // namespace kelmor
