#pragma once

#include "engine/Process.h"

#include <functional>
#include <memory>

// Work that takes too long for a frame (checking files, decoding) on a thread of its own. It may touch only what it was
// given; its result arrives at the start of a frame.
//     const Picture picture = co_await InBackground([bytes] { return Decode(bytes); });
namespace kelmor
{

void RunInBackground(std::function<void()> work, std::function<void()> done);

template <class Work>
auto InBackground(Work work) -> Outcome<std::invoke_result_t<Work>>
{
    using Result = std::invoke_result_t<Work>;
    struct Job
    {
        Work work;
        Result result{};
        Resolver<Result> resolver;
    };
    const auto job = std::make_shared<Job>(std::move(work));
    RunInBackground([job] { job->result = job->work(); }, [job] { job->resolver.Resolve(std::move(job->result)); });
    return job->resolver.GetOutcome();
}

} // namespace kelmor
