#pragma once

#include <algorithm>
#include <vector>

namespace kelmor
{

// What each further time costs or brings; the last value goes on. 0 if there is none.
//     ValueAfter({5, 10, 20}, tries)     20 from the third time on
inline int ValueAfter(const std::vector<int>& series, int times)
{
    return series.empty() ? 0 : series[std::min(static_cast<std::size_t>(std::max(times, 0)), series.size() - 1)];
}

} // namespace kelmor
