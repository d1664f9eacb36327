#pragma once

#include "engine/ui/UIPictures.h"

namespace kelmor
{

// Centres two lines of text vertically in a row, for example a name and further information. If the lower one is empty, the
// upper one is in the middle.
//     allianceName->SetText(...);
//     PlaceTwoLines(*playerName, *allianceName);
inline void PlaceTwoLines(UILabel& upper, const UILabel& lower)
{
    const float height = lower.GetText().empty() ? 0 : -lower.GetObject().LocalPosition().y;
    upper.GetObject().SetLocalPosition({upper.GetObject().LocalPosition().x, height, 0});
}

} // namespace kelmor
