#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Reports an event for analytics. Never fails and never waits.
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
    static TraceSink* s_current; // null: events are ignored
};

} // namespace kelmor
