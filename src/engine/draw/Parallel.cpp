#include "engine/draw/Parallel.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <mutex>
#include <sched.h>
#include <thread>

namespace kelmor
{
namespace
{
// Returns the number of processors that this process may use. More threads would take turns, and the game thread would wait.
int Processors()
{
    cpu_set_t own;
    return sched_getaffinity(0, sizeof own, &own) == 0 ? CPU_COUNT(&own) : 1;
}

// Runs one job at a time. The calling thread also works, and only waits for helpers that have started. If there are none, as in
// a forked process, it does all the work.
class Helpers
{
public:
    Helpers()
    {
        const int count = std::min(Processors(), 8);
        for (int i = 1; i < count; ++i) std::thread([this] { Help(); }).detach();
    }

    void Run(int pieces, void (*work)(const void*, int), const void* what)
    {
        const std::unique_lock only(m_only, std::try_to_lock);
        if (pieces < 2 || !only) { // called by a piece of work, or while another thread has a job
            for (int piece = 0; piece < pieces; ++piece) work(what, piece);
            return;
        }
        {
            const std::lock_guard lock(m_lock);
            m_work = work;
            m_what = what;
            m_pieces = pieces;
            m_next = 0;
            ++m_job;
        }
        m_begun.notify_all();
        Take(pieces, work, what);
        // Helpers are about to finish. Sleeping until then would take longer than looking again.
        for (int i = 0; i < kLooks && m_busy > 0; ++i) std::this_thread::yield();
        std::unique_lock lock(m_lock);
        m_work = nullptr;
        m_done.wait(lock, [this] { return m_busy == 0; });
    }

private:
    static constexpr int kLooks = 1000; // then the thread sleeps until they are done

    void Take(int pieces, void (*work)(const void*, int), const void* what)
    {
        for (int piece; (piece = m_next++) < pieces;) work(what, piece);
    }
    [[noreturn]] void Help()
    {
        std::unique_lock lock(m_lock);
        for (unsigned seen = 0;;) {
            m_begun.wait(lock, [&] { return m_work && m_job != seen; });
            seen = m_job;
            ++m_busy;
            const auto work = m_work;
            const void* what = m_what;
            const int pieces = m_pieces;
            lock.unlock();
            Take(pieces, work, what);
            lock.lock();
            if (--m_busy == 0) m_done.notify_one();
        }
    }

    std::mutex m_only, m_lock;
    std::condition_variable m_begun, m_done;
    void (*m_work)(const void*, int) = nullptr;
    const void* m_what = nullptr;
    int m_pieces = 0;
    unsigned m_job = 0;
    std::atomic<int> m_next = 0, m_busy = 0;
};
} // namespace

void RunPieces(int pieces, void (*work)(const void*, int), const void* what)
{
    static auto* helpers = new Helpers; // never destroyed, because its threads run until the program ends
    helpers->Run(pieces, work, what);
}

} // namespace kelmor
