#pragma once

#include <string>
#include <vector>

namespace kelmor
{

// Finds problems in the visible interface: letters too small for a phone; texts that are cut off, outside the screen, covered
// or overlapping; missing texts, and markup shown as text; and buttons smaller than a thumb. Returns a line for each problem,
// with the name of the widget.
//     EXPECT_EQ(FindFlaws(), std::vector<std::string>());
std::vector<std::string> FindFlaws();

} // namespace kelmor
