#pragma once

#include "engine/Engine.h"
#include "engine/Object.h"
#include "engine/Process.h"

#include <array>
#include <queue>

// The engine's internal state: living components, scheduled calls and waiting processes. Only included by src/engine.
namespace kelmor
{

class DelayedCall;

class World
{
public:
    // Never destroyed, because static objects may use it while the program ends.
    static World& Get();

    void Step(double gameSeconds, double realSeconds);
    void Begin();
    void Quit();

    void Adopt(Component& component, Object& object);
    void Create(Component& component);
    void Switch(Component& component); // calls Enabled or Disabled if the state has changed
    void StopProcesses(Component& component);
    void End(Object& object);
    void End(Component& component);
    std::vector<Component*> Ordered(); // all active components in order of creation
    static bool ByOrder(const Component* a, const Component* b);
    void TellPaused(bool paused);
    void TellFocus(bool focused);

    struct DueCall
    {
        double due;
        std::uint64_t order;
        std::uint32_t frame; // in which it was scheduled; it is called in a later frame
        Ref<DelayedCall> call;
        bool operator<(const DueCall& other) const { return due != other.due ? due > other.due : order > other.order; }
    };
    struct DueWait
    {
        double due;
        std::uint64_t order;
        std::uint32_t frame;
        WaitTicket ticket;
        bool operator<(const DueWait& other) const { return due != other.due ? due > other.due : order > other.order; }
    };
    struct TestedWait
    {
        WaitTicket ticket;
        bool (*test)(void*);
        void* what;
    };

    std::vector<Object*> roots;
    std::size_t objects = 0;
    std::array<std::uint64_t, 32> treeChanges{}, moves{}; // for each layer
    std::uint64_t order = 0;                              // counts components, calls and processes in their order of creation

    double gameTime = 0, realTime = 0, frameTime = 0, realFrameTime = 0, timeScale = 1;
    std::uint32_t frame = 0;
    bool stepping = false, quitting = false;

    std::vector<Component*> incoming, toStart;
    std::vector<Component*> physics, updates, lateUpdates;
    std::vector<Ref<Object>> doomedObjects;
    std::vector<Ref<Component>> doomedComponents;
    std::vector<Object*> deadObjects;
    std::vector<Component*> deadComponents;

    std::priority_queue<DueCall> delayedCalls, realCalls; // in game time and in real time
    std::priority_queue<DueWait> gameWaits, realWaits;
    std::vector<DueWait> nextFrameWaits;
    std::vector<TestedWait> testedWaits;
    std::vector<WaitTicket> endOfFrameWaits, woken, atOnce;

private:
    template <class Call>
    void TellAll(Call call);
    template <class Call>
    void CallEach(const std::vector<Component*>& components, Call call);
    void TakeIn();
    void StartNew();
    void StepPhysics(double seconds);
    void RunProcesses();
    void RunDelayedCalls();
    void RunDue(std::priority_queue<DueCall>& calls, double now);
    void RunEndOfFrame();
    void Resume(const WaitTicket& ticket);
    void DestroyDoomed();
    void Bury();
    void RunPosted();
    void RunFrameWork(FrameStep step);

    double m_physicsRest = 0;
    std::size_t m_idle = 0;
    bool m_endsAll = false;
};

class DelayedCall final : public Living, public Belonging
{
public:
    DelayedCall(Component& owner, double every, const Method<>& method) : Belonging(owner), every(every), method(method) {}
    const double every; // in seconds; negative: once
    const Method<> method;

private:
    void OwnerEnds() override { delete this; }
};

} // namespace kelmor
