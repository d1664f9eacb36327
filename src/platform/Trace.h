#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Counted by name, for analytics: never fails, never waits.
//     Trace("switch_ui", {{"ui_name", name}});
namespace kelmor
{

using TraceValues = std::vector<std::pair<std::string, std::string>>;
void Trace(std::string_view event, const TraceValues& values = {});

class TraceSink
{
public:
    virtual ~TraceSink() = default;
    virtual void Trace(std::string_view event, const TraceValues& values) = 0;
    static TraceSink* s_current; // null: nobody counts
};

} // namespace kelmor
