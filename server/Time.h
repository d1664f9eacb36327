#pragma once

#include <atomic>
#include <cstdint>
#include <ctime>

// What time it is in the practice game: the machine's, unless somebody whose hours pass in seconds says it.
namespace kelmor::practice
{

inline std::atomic<std::time_t> s_saidTime = 0; // 0: the machine's

inline int Now()
{
    const std::time_t said = s_saidTime;
    return static_cast<int>(said != 0 ? said : std::time(nullptr));
}
inline std::int64_t NowMilliseconds() { return std::int64_t{Now()} * 1000; }

} // namespace kelmor::practice
