#pragma once

#include "ui/UIThingCell.h"

namespace kelmor
{

// A smaller cell without the name, for several things in one row.
class UISmallThing : public UIThingCell
{
    PLAIN_COMPONENT(UISmallThing)
    UISmallThing() { SetSize({104, 104}); }
    bool Show(const Thing& thing) { return UIThingCell::Show(thing); }
};

} // namespace kelmor
