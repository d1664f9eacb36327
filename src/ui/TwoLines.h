#pragma once

#include "engine/ui/UIPictures.h"

namespace kelmor
{

// Two lines of a row, as far above its middle as below: a name, and what more there is to say. Where that is nothing the
// name stands in the middle.
//     allianceName->SetText(...);
//     PlaceTwoLines(*playerName, *allianceName);
inline void PlaceTwoLines(UILabel& upper, const UILabel& lower)
{
    const float height = lower.GetText().empty() ? 0 : -lower.GetObject().LocalPosition().y;
    upper.GetObject().SetLocalPosition({upper.GetObject().LocalPosition().x, height, 0});
}

} // namespace kelmor
