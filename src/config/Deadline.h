#pragma once

#include "config/ServerTime.h"

#include <algorithm>

namespace kelmor
{

// The time at which something ends, by the clock for countdowns. Create it when the server's answer arrives, not when a screen
// opens.
//     m_end = Deadline::After(answer.leftTime);
class Deadline
{
public:
    Deadline() = default; // no deadline: never ends
    // The server sends 0 seconds if there is no deadline.
    static Deadline After(double seconds)
    {
        return seconds > 0 ? Deadline(KUtility::realtimeSinceStartup() + seconds) : Deadline();
    }
    // `second` is a time on the server's clock; 0 means no deadline.
    static Deadline At(std::int64_t second)
    {
        if (second == 0) return {};
        return Deadline(KUtility::realtimeSinceStartup() + static_cast<double>(second - KUtility::NowSecond()));
    }

    bool IsSet() const { return m_isSet; }
    explicit operator bool() const { return m_isSet; }
    bool HasPassed() const { return m_isSet && Remaining() <= 0; }
    double Remaining() const { return m_isSet ? std::max(0.0, m_due - KUtility::realtimeSinceStartup()) : 0; }
    double Passing() const { return m_isSet ? std::max(0.0, KUtility::realtimeSinceStartup() - m_due) : 0; } // seconds overdue

private:
    explicit Deadline(double due) : m_due(due), m_isSet(true) {}
    double m_due = 0;
    bool m_isSet = false;
};

} // namespace kelmor
