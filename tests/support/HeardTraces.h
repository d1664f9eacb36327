#pragma once

#include "platform/Trace.h"

#include <string>
#include <utility>
#include <vector>

namespace kelmor
{

// Collects the analytics events reported while it exists, each as "event key=value key=value".
class HeardTraces final : public TraceSink
{
public:
    HeardTraces() : m_others(std::exchange(s_current, this)) {}
    ~HeardTraces() override { s_current = m_others; }
    void Trace(std::string_view event, const TraceValues& values) override
    {
        std::string& line = m_lines.emplace_back(event);
        for (const auto& [key, value] : values) line += " " + key + "=" + value;
    }
    // The events that begin with this text, which may include values: "ad_end reward=".
    std::vector<std::string> Of(std::string_view beginning) const
    {
        std::vector<std::string> found;
        for (const std::string& line : m_lines)
            if (line.starts_with(beginning)) found.push_back(line);
        return found;
    }

private:
    TraceSink* m_others;
    std::vector<std::string> m_lines;
};

} // namespace kelmor
