#pragma once

// Not used yet: queues of steps with callbacks. Features use a Process.

#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Object.h"

#include <deque>
#include <functional>
#include <string>
#include <vector>

// Runs steps of the game one after another.
namespace kelmor
{

// A lock with any number of named holders. Reports when the first one locks and when the last one releases.
class FlowLockCtrl
{
public:
    virtual ~FlowLockCtrl() = default;
    void Lock(std::string lockName);
    void Release(std::string_view lockName); // releases one holder of that name
    void Reset() { m_set.clear(); }          // raises no event
    bool IsLocking() const { return !m_set.empty(); }

    Event<bool> lockingChanged;

protected:
    virtual void OnLockingChange(bool locking) {}

private:
    void Tell(bool locking);
    std::vector<std::string> m_set;
};

struct FlowUnility
{
    // Calls all functions that are set, in order, with the same argument.
    template <class Passby>
    static void FlowAll(const std::vector<std::function<void(Passby)>>& callbacks, std::type_identity_t<Passby> passby)
    {
        for (const auto& callback : callbacks)
            if (callback) callback(passby);
    }
};

// A queue of waiting steps. Dequeue and Peek return a default value if it is empty.
template <class Work>
class FlowDeque
{
public:
    void Enqueue(Work work) { m_queue.push_back(std::move(work)); }
    Work Dequeue()
    {
        if (m_queue.empty()) return Work{};
        Work first = std::move(m_queue.front());
        m_queue.pop_front();
        return first;
    }
    Work Peek() const { return m_queue.empty() ? Work{} : m_queue.front(); }
    std::vector<Work> GetAll() const { return {m_queue.begin(), m_queue.end()}; }
    std::size_t Count() const { return m_queue.size(); }
    void Clear() { m_queue.clear(); }

private:
    std::deque<Work> m_queue;
};

// Runs one step at a time. A subclass starts each step; the next one begins when it reports back.
template <class T>
class AutoFlow : public Component
{
public:
    void Flow(T work)
    {
        m_actions.Enqueue(std::move(work));
        if (m_working) return;
        m_working = true;
        NextWork();
    }
    // Drops all steps without raising events. `onAllCompleted` is called when the steps added later have run out.
    void Reset(std::function<void()> onAllCompleted = {})
    {
        m_working = m_nextActionOnNextUpdate = m_needToRetry = false;
        m_actions.Clear();
        m_onAllWorkCompleted = std::move(onAllCompleted);
    }
    // True, with an error in the log, if steps are waiting but none is running.
    bool FlowCutDownProbe() const
    {
        if (m_working || m_actions.Count() == 0) return false;
        LogError("AutoFlow Cut Down Happen : exist work count = {}", m_actions.Count());
        return true;
    }
    std::vector<T> GetAllWorks() const { return m_actions.GetAll(); }
    std::size_t WorkCount() const { return m_actions.Count(); }
    bool IsWorking() const { return m_working; }

    Event<> updateEvent; // raised at the beginning of each update
    Event<> OnAnyWorkCompleted;

protected:
    // Return false to refuse the step for now: it is offered again at the next update. Return true to accept it. If it has
    // already finished, set `nextActionInNextUpdate`; otherwise call `backToFlow` when it has, but not before this function
    // returns.
    virtual bool DoCurrentWork(const T& work, std::function<void()> backToFlow, bool& nextActionInNextUpdate) = 0;

    void Update() override
    {
        updateEvent();
        if (m_needToRetry) {
            m_needToRetry = false;
            NextWork();
        } else if (m_nextActionOnNextUpdate) {
            nextUpdateFrameTimeWait -= Clock::Frame();
            if (nextUpdateFrameTimeWait > 0) return;
            m_nextActionOnNextUpdate = false;
            nextUpdateFrameTimeWait = 0;
            NextWork();
        }
    }

    double nextUpdateFrameTimeWait = 0; // seconds between a step that finished at once and the next one

private:
    void NextWork()
    {
        if (m_actions.Count() == 0) {
            m_working = false;
            if (const auto completed = std::exchange(m_onAllWorkCompleted, {})) completed();
            return;
        }
        const auto backToFlow = [self = Ref<AutoFlow>(this)] {
            if (!self) return;
            self->OnAnyWorkCompleted();
            self->NextWork();
        };
        if (!DoCurrentWork(m_actions.Peek(), backToFlow, m_nextActionOnNextUpdate)) {
            m_needToRetry = true;
            return;
        }
        m_actions.Dequeue();
        if (m_nextActionOnNextUpdate) OnAnyWorkCompleted();
    }

    FlowDeque<T> m_actions;
    bool m_working = false, m_nextActionOnNextUpdate = false, m_needToRetry = false;
    std::function<void()> m_onAllWorkCompleted;
};

} // namespace kelmor
