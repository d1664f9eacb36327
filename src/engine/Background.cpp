#include "engine/Background.h"

#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/Log.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace kelmor
{
namespace
{
struct Job
{
    std::function<void()> work;
    std::function<void()> done;
    int world;
};
int s_world = 0;

class Worker
{
public:
    Worker() : m_thread([this] { Run(); }) {}
    void Stop()
    {
        {
            const std::lock_guard lock(m_lock);
            m_ending = true;
        }
        m_changed.notify_all();
        m_thread.join();
    }

    void Add(Job job)
    {
        {
            const std::lock_guard lock(m_lock);
            m_waiting.push_back(std::move(job));
            ++m_open;
        }
        m_changed.notify_all();
    }

    std::vector<Job> TakeFinished(double patience)
    {
        std::unique_lock lock(m_lock);
        if (patience > 0 && m_open > 0)
            m_changed.wait_for(lock, std::chrono::duration<double>(patience), [this] { return m_open == 0; });
        return std::exchange(m_finished, {});
    }

private:
    void Run()
    {
        for (std::unique_lock lock(m_lock);;) {
            m_changed.wait(lock, [this] { return m_ending || !m_waiting.empty(); });
            if (m_ending) return;
            Job job = std::move(m_waiting.front());
            m_waiting.pop_front();
            lock.unlock();
            try {
                job.work();
            } catch (...) {
                LogFailure("background work");
            }
            job.work = nullptr;
            lock.lock();
            m_finished.push_back(std::move(job));
            --m_open;
            m_changed.notify_all();
        }
    }

    std::mutex m_lock;
    std::condition_variable m_changed;
    std::deque<Job> m_waiting;
    std::vector<Job> m_finished;
    int m_open = 0;
    bool m_ending = false;
    std::thread m_thread;
};

Worker& TheWorker()
{
    // Never destroyed, because static objects may use it while the program ends.
    static auto* worker = new Worker;
    static const Guard atTheEnd = [] { worker->Stop(); };
    return *worker;
}

double s_patience = 60;

void Deliver()
{
    for (const Job& job : TheWorker().TakeFinished(s_patience)) {
        if (job.world != s_world) continue;
        try {
            job.done();
        } catch (...) {
            LogFailure("the end of background work");
        }
    }
}
} // namespace

void RunInBackground(std::function<void()> work, std::function<void()> done)
{
    Engine::AddToFrame(FrameStep::Background, &Deliver);
    TheWorker().Add({std::move(work), std::move(done), s_world});
}
void ForgetBackgroundWork() { ++s_world; }

void SetPatience(double realSeconds) { s_patience = realSeconds; }
double Patience() { return s_patience; }

} // namespace kelmor
