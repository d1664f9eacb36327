#pragma once

#include "engine/Component.h"

#include <coroutine>
#include <exception>
#include <memory>
#include <optional>

// A coroutine that belongs to a component and can wait without blocking the game. It is a method of the component. It starts
// within the call, and ends at the latest with its owner or when the owner's object becomes inactive. Use a Guard for
// everything that must be undone at the end. Pass arguments by value, because the caller's objects may no longer exist after
// the first wait.
//
//     Process GameScreenHero::ShowLevelUp(int from, int to)
//     {
//         for (int level = from; level <= to; ++level) {
//             heroName->SetText(LevelText(level));
//             co_await Seconds(0.2);
//         }
//     }
//
// It can wait for: NextFrame, EndOfFrame, Seconds (game time), RealSeconds, Until(test), another process, an Outcome, a Task.
namespace kelmor
{

class ProcessBody;

// A handle to a running process. Destroying the handle doesn't stop the process.
class Process
{
public:
    using promise_type = ProcessBody;
    Process() = default;
    explicit Process(Ref<ProcessBody> body) : m_body(body) {}
    bool IsRunning() const { return static_cast<bool>(m_body); }
    void Stop();

private:
    friend class ProcessBody;
    friend struct ProcessWait;
    Ref<ProcessBody> m_body;
};

// Identifies one wait of one process. It becomes invalid when the process continues.
struct WaitTicket
{
    Ref<ProcessBody> process;
    std::uint32_t wait = 0;
    bool IsOpen() const;
};

// What a coroutine, Process or Task, knows about the process that it runs in.
struct Waiting
{
    ProcessBody* process = nullptr;
};

class ProcessBody final : public Living, public Belonging, public Waiting
{
public:
    template <std::derived_from<Component> Owner, class... Args>
    explicit ProcessBody(Owner& owner, Args&&...) : Belonging(owner)
    {
        Begin();
    }
    ~ProcessBody() override;

    // Defined in the source file, because clang 19 would otherwise read the body after the call, when it may already be
    // destroyed.
    Process get_return_object();
    auto initial_suspend() noexcept
    {
        struct Start
        {
            ProcessBody& body;
            bool await_ready() const noexcept { return body.Owner().IsAlive() && body.OwnerObjectIsActive(); }
            void await_suspend(std::coroutine_handle<> coroutine) const { coroutine.destroy(); }
            void await_resume() const noexcept {}
        };
        return Start{*this};
    }
    std::suspend_never final_suspend() noexcept { return {}; }
    void return_void() noexcept {}
    void unhandled_exception() noexcept { LogFailure(OwnerName()); }

    // For awaiters: ends the process if Stop was called while it was running.
    bool EndIfAsked()
    {
        if (!m_stopping) return false;
        Root().destroy();
        return true;
    }
    // Suspends the process unless `over` returns true. `enter` receives the ticket that will resume it. Returns whether the
    // process is suspended. A process that was told to stop ends here, even if there is nothing to wait for.
    template <class Over, class Enter>
    bool Sleep(std::coroutine_handle<> place, Over over, Enter enter)
    {
        const bool goesOn = over();
        if (EndIfAsked()) return true;
        if (!goesOn) enter(Sleep(place));
        return !goesOn;
    }
    void Stop();
    void WhenEnded(WaitTicket waiter, bool atOnce) { m_waiters.push_back({waiter, atOnce}); }
    std::uint64_t Order() const { return m_order; }

private:
    friend class World;
    friend struct WaitTicket;
    friend class Process;
    struct Waiter
    {
        WaitTicket ticket;
        bool atOnce; // continues at once instead of in the next step, because the process was started by the waiter's co_await
    };

    void Begin();
    WaitTicket Sleep(std::coroutine_handle<> place);
    bool OwnerObjectIsActive() const;
    std::string OwnerName() const;
    void OwnerEnds() override { Stop(); }
    bool EndsWhenInactive() const override { return !m_stopping; }
    std::coroutine_handle<ProcessBody> Root() { return std::coroutine_handle<ProcessBody>::from_promise(*this); }
    void Resume();

    std::coroutine_handle<> m_place; // null while the process is running
    std::uint64_t m_order = 0;
    std::uint32_t m_wait = 0;
    bool m_stopping = false;
    std::vector<Waiter> m_waiters;
};

inline bool WaitTicket::IsOpen() const
{
    const ProcessBody* body = process.Get();
    return body && body->m_wait == wait && body->m_place;
}

// Connects waiting processes with the frame loop.
struct Waits
{
    static void UntilNextFrame(const WaitTicket& ticket);
    static void UntilEndOfFrame(const WaitTicket& ticket);
    static void UntilGameTime(const WaitTicket& ticket, double time);
    static void UntilRealTime(const WaitTicket& ticket, double time);
    static void UntilTrue(const WaitTicket& ticket, bool (*test)(void*), void* what);
    static void Wake(const WaitTicket& ticket); // the process continues in the process step of the frame
};

// An awaiter that passes its ticket to a function.
template <class Enter>
struct SimpleWait
{
    Enter enter;
    bool await_ready() const noexcept { return false; }
    template <std::derived_from<Waiting> Promise>
    bool await_suspend(std::coroutine_handle<Promise> place)
    {
        return place.promise().process->Sleep(place, [] { return false; }, enter);
    }
    void await_resume() const noexcept {}
};
template <class Enter>
SimpleWait(Enter) -> SimpleWait<Enter>;

inline auto NextFrame()
{
    return SimpleWait{[](const WaitTicket& ticket) { Waits::UntilNextFrame(ticket); }};
}
inline auto EndOfFrame()
{
    return SimpleWait{[](const WaitTicket& ticket) { Waits::UntilEndOfFrame(ticket); }};
}
inline auto Seconds(double seconds)
{
    return SimpleWait{[seconds](const WaitTicket& ticket) { Waits::UntilGameTime(ticket, seconds); }};
}
inline auto RealSeconds(double seconds)
{
    return SimpleWait{[seconds](const WaitTicket& ticket) { Waits::UntilRealTime(ticket, seconds); }};
}

// Waits until a test returns true. The test is called immediately, then once a frame.
template <class Test>
struct Until
{
    Test test;
    explicit Until(Test test) : test(std::move(test)) {}
    bool await_ready() const noexcept { return false; }
    template <std::derived_from<Waiting> Promise>
    bool await_suspend(std::coroutine_handle<Promise> place)
    {
        return place.promise().process->Sleep(
            place, [this] { return Holds(this); },
            [this](const WaitTicket& ticket) { Waits::UntilTrue(ticket, &Holds, this); });
    }
    void await_resume() const noexcept {}

private:
    static bool Holds(void* what) { return static_cast<bool>(static_cast<Until*>(what)->test()); }
};

// Waits for another process. A process created in the co_await expression becomes part of the waiting one: it ends with it, and
// the waiting process continues without a delay. For a stored handle, the process only waits.
struct ProcessWait
{
    ProcessWait(Process process, bool part) : m_process(process), m_part(part) {}
    ProcessWait(const ProcessWait&) = delete;
    ~ProcessWait()
    {
        if (m_part) m_process.Stop();
    }
    bool await_ready() const noexcept { return false; }
    template <std::derived_from<Waiting> Promise>
    bool await_suspend(std::coroutine_handle<Promise> place)
    {
        return place.promise().process->Sleep(
            place, [this] { return !m_process.IsRunning(); }, [this](const WaitTicket& ticket) { Enter(ticket); });
    }
    void await_resume() const noexcept {}

private:
    void Enter(const WaitTicket& ticket);
    Process m_process;
    bool m_part;
};
inline ProcessWait operator co_await(Process&& process) { return {process, true}; }
inline ProcessWait operator co_await(const Process& process) { return {process, false}; }

// A coroutine with a result. It has no owner and only runs as part of the process that awaits it.
//     Task<bool> AskToPay(Price price, std::string title);
template <class Result>
class [[nodiscard]] Task
{
    struct Store
    {
        std::optional<Result> result;
        void return_value(Result value) { result = std::move(value); }
        Result Take() { return std::move(*result); }
    };
    struct Empty
    {
        void return_void() {}
        void Take() {}
    };

public:
    struct promise_type : Waiting, std::conditional_t<std::is_void_v<Result>, Empty, Store>
    {
        std::coroutine_handle<> waiter;
        std::exception_ptr failure;
        Task get_return_object() { return Task(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        auto final_suspend() noexcept
        {
            struct End
            {
                bool await_ready() const noexcept { return false; }
                std::coroutine_handle<> await_suspend(std::coroutine_handle<promise_type> done) const noexcept
                {
                    const std::coroutine_handle<> waiter = done.promise().waiter;
                    return done.promise().process->EndIfAsked() ? std::noop_coroutine() : waiter;
                }
                void await_resume() const noexcept {}
            };
            return End{};
        }
        void unhandled_exception() { failure = std::current_exception(); }
    };

    Task(Task&& other) noexcept : m_body(std::exchange(other.m_body, nullptr)) {}
    ~Task()
    {
        if (m_body) m_body.destroy();
    }

    bool await_ready() const noexcept { return false; }
    template <std::derived_from<Waiting> Promise>
    std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> place)
    {
        ProcessBody* const process = place.promise().process;
        if (process->EndIfAsked()) return std::noop_coroutine();
        m_body.promise().process = process;
        m_body.promise().waiter = place;
        return m_body;
    }
    Result await_resume()
    {
        if (m_body.promise().failure) std::rethrow_exception(m_body.promise().failure);
        return m_body.promise().Take();
    }

private:
    explicit Task(std::coroutine_handle<promise_type> body) : m_body(body) {}
    std::coroutine_handle<promise_type> m_body;
};

// The future result of a request, a question or a load operation. Any number of processes can wait for it. The code that
// produces the result holds the Resolver. If a Resolver is destroyed without a result, the waiting processes get a default
// value.
//     Resolver<bool> answer;  ...  co_await answer.GetOutcome()  ...  answer.Resolve(true);
template <class Result>
class Outcome
{
public:
    Outcome() = default; // done, with a default result
    Outcome(Result result) : m_state(std::make_shared<State>()) { m_state->result = std::move(result); }

    bool IsDone() const { return !m_state || m_state->result; }
    const Result& Get() const
    {
        static const Result kNone{};
        return m_state && m_state->result ? *m_state->result : kNone;
    }

    struct Wait
    {
        Outcome outcome;
        bool await_ready() const noexcept { return false; }
        template <std::derived_from<Waiting> Promise>
        bool await_suspend(std::coroutine_handle<Promise> place)
        {
            return place.promise().process->Sleep(
                place, [this] { return outcome.IsDone(); },
                [this](const WaitTicket& ticket) { outcome.m_state->waiters.push_back(ticket); });
        }
        Result await_resume() const { return outcome.Get(); }
    };
    Wait operator co_await() const { return {*this}; }

private:
    template <class>
    friend class Resolver;
    struct State
    {
        std::optional<Result> result;
        std::vector<WaitTicket> waiters;
    };
    std::shared_ptr<State> m_state;
};

template <class Result>
class Resolver
{
public:
    Resolver() { m_outcome.m_state = std::make_shared<typename Outcome<Result>::State>(); }
    Resolver(Resolver&& other) noexcept = default;
    Resolver& operator=(Resolver&& other) noexcept
    {
        if (this != &other) {
            Resolve({});
            m_outcome = std::exchange(other.m_outcome, {});
        }
        return *this;
    }
    ~Resolver() { Resolve({}); }

    const Outcome<Result>& GetOutcome() const { return m_outcome; }
    bool IsOpen() const { return !m_outcome.IsDone(); }
    // Calls after the first one are ignored.
    void Resolve(Result result)
    {
        const auto state = m_outcome.m_state;
        if (!state || state->result) return;
        state->result.emplace(std::move(result));
        for (const WaitTicket& waiter : std::exchange(state->waiters, {})) Waits::Wake(waiter);
    }

private:
    Outcome<Result> m_outcome;
};

} // namespace kelmor
