#pragma once

#include "engine/Process.h"

#include <optional>
#include <string>
#include <vector>

namespace kelmor
{

// Finds out which of several servers answers first. All are asked at once, but the first in the list a moment later.
//     const NetworkProbe::Result found = co_await NetworkProbe::Begin(addresses, {.timeout = 5, .tryCount = 3});
class NetworkProbe : public Component
{
    PLAIN_COMPONENT(NetworkProbe)
public:
    struct Options
    {
        double timeout = 0; // seconds for each attempt; 0: no limit
        int tryCount = 1;
        double retryInterval = 0;
        bool allAtOnce = false;            // no delay for the first server
        std::string name = "ProbeNetwork"; // for the log
    };
    struct Result
    {
        int index = -1; // no server answered
        std::string url;
        std::string text; // the answer, or the last error
    };
    static Outcome<Result> Begin(std::vector<std::string> urls, Options options);

private:
    Process ProbeNetwork();
    Process ProbeThread(int index);

    std::vector<std::string> m_urls;
    Options m_options;
    Resolver<Result> m_result;
    std::optional<Result> m_winner; // of any attempt: an earlier one may still be answered
    std::string m_error;
};

} // namespace kelmor
