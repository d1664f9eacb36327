#pragma once

#include "engine/Process.h"

#include <functional>
#include <memory>

// Runs work that takes too long for a frame, such as decoding, in a thread of its own. The work may only use its own data and
// what is safe in any thread: Files, bundles, resources. The result arrives at the start of a frame.
//     const AssetPtr map = co_await InBackground([] { return LoadResource("maps/west"); });
namespace kelmor
{

void RunInBackground(std::function<void()> work, std::function<void()> done);
void ForgetBackgroundWork(); // drops pending results when the world is reset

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

// For programs that step faster than real time: their clocks would reach time-outs before a server or a disk can answer. Each
// step therefore first waits for pending requests and background work, but for at most this long without any progress. After
// that, time-outs follow the stepped clock. Programs that run in real time set 0.
void SetPatience(double realSeconds);
double Patience();

} // namespace kelmor
