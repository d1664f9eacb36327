#pragma once

#include "engine/Process.h"

#include <functional>
#include <memory>

// Work that takes too long for a frame (checking files, decoding), on a thread of its own. It may touch only what it was
// given, and packs what is made to be read anywhere: Files, bundles, resources. Its result arrives at the start of a frame.
//     const AssetPtr map = co_await InBackground([] { return LoadResource("maps/west"); });
namespace kelmor
{

void RunInBackground(std::function<void()> work, std::function<void()> done);
void ForgetBackgroundWork(); // its results were meant for the world before

template <class Work>
auto InBackground(Work work) -> Outcome<std::invoke_result_t<Work>>
{
    using Result = std::invoke_result_t<Work>;
    struct Job
    {
        Work work;
        Result result{};
        Resolver<Result> resolver{};
    };
    const std::shared_ptr<Job> job(new Job{std::move(work)});
    RunInBackground([job] { job->result = job->work(); }, [job] { job->resolver.Resolve(std::move(job->result)); });
    return job->resolver.GetOutcome();
}

// Stepped faster than real time, the clocks would run out before a server or a disk could answer. So a step first waits
// for the requests and the work under way. What has been silent for this long isn't waited for any more: its time-out
// then comes by the stepped clock. A program that steps at its natural pace sets 0.
void SetPatience(double realSeconds);
double Patience();

} // namespace kelmor
