#pragma once

#include "ui/UIThingCell.h"

namespace kelmor
{

// Where several lie in one row of a list: without its name.
class UISmallThing : public UIThingCell
{
    PLAIN_COMPONENT(UISmallThing)
    UISmallThing() { SetSize({104, 104}); }
    bool Show(const Thing& thing) { return UIThingCell::Show(thing); }
};

} // namespace kelmor
