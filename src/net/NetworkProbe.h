#pragma once

#include "engine/Process.h"

#include <optional>
#include <string>
#include <vector>

namespace kelmor
{

// Which of several servers answers first. All are asked at once, the first of the list after a moment.
//     const NetworkProbe::Result found = co_await NetworkProbe::Begin(addresses, {.timeout = 5, .tryCount = 3});
class NetworkProbe : public Component
{
    PLAIN_COMPONENT(NetworkProbe)
public:
    struct Options
    {
        double timeout = 0; // of a try, in seconds; 0: until somebody answers
        int tryCount = 1;
        double retryInterval = 0;
        bool allAtOnce = false;            // the first one doesn't wait either
        std::string name = "ProbeNetwork"; // for the log
    };
    struct Result
    {
        int index = -1; // nobody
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
    std::optional<Result> m_winner; // of any try: an earlier one may still be answered
    std::string m_error;
};

} // namespace kelmor
