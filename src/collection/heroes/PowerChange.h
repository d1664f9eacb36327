#pragma once

#include "engine/Words.h"
#include "ui/UIUtility.h"

#include <cstdlib>

namespace kelmor
{

// A text for an upgrade's effect on power, for example "Power +120", in green or red. Show it beside the upgrade's button.
//     powerChange->SetText(PowerChange(EvaluateHeroPower(then) - EvaluateHeroPower(now)));
inline std::string Signed(int more) { return (more < 0 ? "-" : "+") + UIUtility::NumFormat(std::abs(more)); }
inline std::string PowerChange(int more, const char* caption = "HERO/POWER")
{
    return Text(caption).Shown() + (more > 0 ? " [7CE35A]" : more < 0 ? " [FF6A55]" : " [A7B2C8]") + Signed(more) + "[-]";
}

} // namespace kelmor
