#pragma once

#include <algorithm>
#include <vector>

namespace kelmor
{

// The value for each repetition, such as a rising price. The last value repeats. 0 for an empty list.
//     ValueAfter({5, 10, 20}, tries)     20 from the third try on
inline int ValueAfter(const std::vector<int>& series, int times)
{
    return series.empty() ? 0 : series[std::min(static_cast<std::size_t>(std::max(times, 0)), series.size() - 1)];
}

} // namespace kelmor
