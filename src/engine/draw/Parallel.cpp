#include "engine/draw/Parallel.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace kelmor
{
namespace
{
// Runs one job at a time. The calling thread also works, and only waits for helpers that have started. If there are none, as in
// a forked process, it does all the work.
class Helpers
{
public:
    Helpers()
    {
        const unsigned count = std::min(std::thread::hardware_concurrency(), 8u);
        for (unsigned i = 1; i < count; ++i) std::thread([this] { Help(); }).detach();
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
        std::unique_lock lock(m_lock);
        m_work = nullptr;
        m_done.wait(lock, [this] { return m_busy == 0; });
    }

private:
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
    int m_pieces = 0, m_busy = 0;
    unsigned m_job = 0;
    std::atomic<int> m_next = 0;
};
} // namespace

void RunPieces(int pieces, void (*work)(const void*, int), const void* what)
{
    static auto* helpers = new Helpers; // never destroyed, because its threads run until the program ends
    helpers->Run(pieces, work, what);
}

} // namespace kelmor
