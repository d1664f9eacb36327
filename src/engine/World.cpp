#include "engine/World.h"

#include "engine/Background.h"
#include "engine/Log.h"

#include <algorithm>
#include <array>
#include <mutex>

namespace kelmor
{
namespace
{
constexpr double kPhysicsStep = 0.02;

std::mutex s_postLock;
std::vector<std::function<void()>> s_posted;

auto& FrameWork()
{
    static std::array<std::vector<void (*)()>, 8> work;
    return work;
}

template <class Call>
void Guarded(const Living& who, Call call)
{
    try {
        call();
    } catch (...) {
        LogFailure(who.Who());
    }
}
} // namespace

bool World::ByOrder(const Component* a, const Component* b) { return a->m_order < b->m_order; }

World& World::Get()
{
    static auto* world = new World;
    return *world;
}

// ---- components and objects

void World::Adopt(Component& component, Object& object)
{
    component.m_object = &object;
    component.m_order = ++order;
    component.m_calls = component.GetType().calls;
}

void World::Create(Component& component)
{
    if (component.m_created || component.m_ending || !component.m_object->IsActive()) return;
    component.m_created = true;
    Guarded(component, [&] { component.Created(); });
}

void World::Switch(Component& component)
{
    const bool on = !component.m_ending && component.m_created && component.m_enabled && component.m_object->IsActive();
    if (on == component.m_on) return;
    component.m_on = on;
    if (!on) {
        Guarded(component, [&] { component.Disabled(); });
        return;
    }
    component.m_enabledIn = frame;
    if (!component.m_started) toStart.push_back(&component);
    const CallMask& calls = component.m_calls;
    if (!component.m_listed && (calls.physicsStep || calls.update || calls.lateUpdate)) {
        component.m_listed = true;
        incoming.push_back(&component);
    }
    Guarded(component, [&] { component.Enabled(); });
}

void World::StopProcesses(Component& component)
{
    // The calls may add or remove entries, so start again after each one.
    for (Belonging* belonging = component.m_belongings; belonging;) {
        if (belonging->EndsWhenInactive()) {
            belonging->OwnerEnds();
            belonging = component.m_belongings;
        } else
            belonging = belonging->m_next;
    }
}

void World::End(Component& component)
{
    if (component.m_ending) return;
    component.m_ending = true; // set first, so that the last calls are made only once
    StopProcesses(component);
    Switch(component);
    if (component.m_created) Guarded(component, [&] { component.Destroyed(); });
    component.EndLife();
    while (Belonging* belonging = component.m_belongings) {
        belonging->OwnerEnds();
        if (component.m_belongings == belonging) belonging->Leave(); // a running process ends at its next wait
    }
    deadComponents.push_back(&component);
}

void World::End(Object& object)
{
    if (!object.IsAlive()) return;
    for (std::size_t i = 0; i < object.m_components.size(); ++i) End(*object.m_components[i]);
    while (!object.m_children.empty()) {
        Object& last = *object.m_children.back();
        last.DestroyNow();
        if (!object.m_children.empty() && object.m_children.back() == &last) object.m_children.pop_back();
    }
    if (!object.IsAlive()) return;
    object.EndLife();
    object.Unlink();
    --objects;
    deadObjects.push_back(&object);
}

void World::DestroyDoomed()
{
    // Also destroys what is marked during this loop.
    for (std::size_t i = 0; i < doomedComponents.size(); ++i)
        if (Component* component = doomedComponents[i].Get()) component->DestroyNow();
    doomedComponents.clear();
    for (std::size_t i = 0; i < doomedObjects.size(); ++i)
        if (Object* object = doomedObjects[i].Get()) object->DestroyNow();
    doomedObjects.clear();
}

void World::Bury()
{
    while (!deadComponents.empty() || !deadObjects.empty()) {
        const auto isDead = [](const Component* component) { return !component->IsAlive(); };
        for (auto* list : {&incoming, &toStart, &physics, &updates, &lateUpdates}) std::erase_if(*list, isDead);
        for (Component* component : std::exchange(deadComponents, {})) delete component;
        for (Object* object : std::exchange(deadObjects, {})) delete object;
    }
}

std::vector<Component*> World::Ordered()
{
    std::vector<Component*> all;
    for (const Object* root : roots)
        root->Walk([&](const Object& object) {
            for (Component* component : object.Components())
                if (component->IsActive()) all.push_back(component);
            return true;
        });
    std::sort(all.begin(), all.end(), ByOrder);
    return all;
}

// ---- frame

void World::TakeIn()
{
    // Components that have been inactive for a while are removed from the lists until they are enabled again.
    if (m_idle > 64 && m_idle > updates.size() / 2) {
        for (auto* list : {&physics, &updates, &lateUpdates})
            for (Component* component : *list)
                if (!component->m_on) component->m_listed = false;
        for (auto* list : {&physics, &updates, &lateUpdates})
            std::erase_if(*list, [](const Component* component) { return !component->m_on; });
    }
    m_idle = 0;
    if (incoming.empty()) return;

    std::sort(incoming.begin(), incoming.end(), ByOrder);
    const auto add = [&](std::vector<Component*>& list, bool CallMask::* wanted) {
        const auto middle = static_cast<std::ptrdiff_t>(list.size());
        for (Component* component : incoming)
            if (component->m_calls.*wanted) list.push_back(component);
        std::inplace_merge(list.begin(), list.begin() + middle, list.end(), ByOrder);
    };
    add(physics, &CallMask::physicsStep);
    add(updates, &CallMask::update);
    add(lateUpdates, &CallMask::lateUpdate);
    incoming.clear();
}

void World::StartNew()
{
    if (toStart.empty()) return;
    std::vector<Component*> now;
    std::erase_if(toStart, [&](Component* component) {
        if (component->m_enabledIn == frame && component->m_on) return false;
        now.push_back(component);
        return true;
    });
    std::sort(now.begin(), now.end(), ByOrder);
    for (Component* component : now) {
        if (!component->m_on || component->m_started) continue;
        component->m_started = true;
        Guarded(*component, [&] { component->Started(); });
    }
}

template <class Call>
void World::CallEach(const std::vector<Component*>& components, Call call)
{
    const std::size_t count = components.size(); // the list doesn't change during a frame
    for (std::size_t i = 0; i < count;) {
        try {
            for (; i < count; ++i) {
                Component* component = components[i];
                if (component->m_on && component->m_started) [[likely]]
                    call(*component);
                else
                    ++m_idle;
            }
        } catch (...) {
            LogFailure(components[i]->Who());
            ++i;
        }
    }
}

void World::StepPhysics(double seconds)
{
    m_physicsRest += seconds;
    for (; m_physicsRest >= kPhysicsStep; m_physicsRest -= kPhysicsStep) {
        CallEach(physics, [](Component& component) { component.PhysicsStep(); });
        RunFrameWork(FrameStep::Physics);
    }
}

void World::RunFrameWork(FrameStep step)
{
    const auto& work = FrameWork()[static_cast<std::size_t>(step)];
    for (std::size_t i = 0; i < work.size(); ++i) {
        try {
            work[i]();
        } catch (...) {
            LogFailure("frame");
        }
    }
}

void World::RunPosted()
{
    std::vector<std::function<void()>> posted;
    {
        const std::lock_guard lock(s_postLock);
        posted.swap(s_posted);
    }
    for (const auto& work : posted) {
        try {
            work();
        } catch (...) {
            LogFailure("posted work");
        }
    }
}

void World::Step(double gameSeconds, double realSeconds)
{
    if (stepping) {
        LogError("a frame inside a frame: ignored");
        return;
    }
    stepping = true;
    ++frame;
    frameTime = gameSeconds * timeScale;
    gameTime += frameTime;
    realFrameTime = realSeconds;
    realTime += realSeconds;

    TakeIn();
    RunPosted();
    RunFrameWork(FrameStep::Background);
    RunFrameWork(FrameStep::Scenes);
    RunFrameWork(FrameStep::Input);
    StartNew();
    StepPhysics(frameTime);
    CallEach(updates, [](Component& component) { component.Update(); });
    RunProcesses();
    RunDelayedCalls();
    RunFrameWork(FrameStep::Tweens);
    RunFrameWork(FrameStep::Animation);
    CallEach(lateUpdates, [](Component& component) { component.LateUpdate(); });
    DestroyDoomed();
    RunFrameWork(FrameStep::Layout);
    RunFrameWork(FrameStep::Draw);
    RunEndOfFrame();
    DestroyDoomed();
    Bury();
    stepping = false;
}

// ---- processes

void World::Resume(const WaitTicket& ticket)
{
    if (!ticket.IsOpen()) return;
    ticket.process->Resume();
    while (!atOnce.empty()) {
        const WaitTicket next = atOnce.back();
        atOnce.pop_back();
        if (next.IsOpen()) next.process->Resume();
    }
}

void World::RunProcesses()
{
    struct Due
    {
        std::uint64_t order;
        TestedWait wait;
    };
    std::vector<Due> due;
    due.reserve(woken.size() + nextFrameWaits.size() + testedWaits.size());
    const auto add = [&](const WaitTicket& ticket, bool (*test)(void*) = nullptr, void* what = nullptr) {
        if (ticket.IsOpen()) due.push_back({ticket.process->Order(), {ticket, test, what}});
    };
    for (const WaitTicket& ticket : std::exchange(woken, {})) add(ticket);
    std::erase_if(nextFrameWaits, [&](const DueWait& wait) {
        if (wait.frame == frame) return false;
        add(wait.ticket);
        return true;
    });
    for (auto [waits, now] : {std::pair{&gameWaits, gameTime}, std::pair{&realWaits, realTime}})
        for (; !waits->empty() && waits->top().due <= now && waits->top().frame != frame; waits->pop())
            add(waits->top().ticket);
    for (const TestedWait& wait : std::exchange(testedWaits, {})) add(wait.ticket, wait.test, wait.what);

    const auto byOrder = [](const Due& a, const Due& b) { return a.order < b.order; };
    if (!std::is_sorted(due.begin(), due.end(), byOrder)) std::stable_sort(due.begin(), due.end(), byOrder);
    for (const Due& next : due) {
        const TestedWait& wait = next.wait;
        if (!wait.ticket.IsOpen()) continue;
        if (wait.test) {
            try {
                if (!wait.test(wait.what)) {
                    testedWaits.push_back(wait);
                    continue;
                }
            } catch (...) {
                ProcessBody* const process = wait.ticket.process.Get();
                LogFailure(process ? process->OwnerName() : "the test of a waiting process");
                if (process) process->Stop();
                continue;
            }
        }
        Resume(wait.ticket);
    }
}

void World::RunEndOfFrame()
{
    auto waits = std::exchange(endOfFrameWaits, {});
    std::erase_if(waits, [](const WaitTicket& ticket) { return !ticket.IsOpen(); });
    std::stable_sort(waits.begin(), waits.end(),
                     [](const WaitTicket& a, const WaitTicket& b) { return a.process->Order() < b.process->Order(); });
    for (const WaitTicket& ticket : waits) Resume(ticket);
}

void World::RunDelayedCalls()
{
    RunDue(delayedCalls, gameTime);
    RunDue(realCalls, realTime);
}

void World::RunDue(std::priority_queue<DueCall>& calls, double now)
{
    while (!calls.empty() && calls.top().due <= now && calls.top().frame != frame) {
        DueCall next = calls.top();
        calls.pop();
        DelayedCall* call = next.call.Get();
        if (!call) continue;
        Component& owner = call->Owner();
        const Method<> method = call->method;
        if (call->every < 0)
            delete call; // before the call, because the method may schedule itself again and ask whether it is pending
        else {
            next.due += call->every;
            next.order = ++order;
            if (call->every <= 0) next.frame = frame;
            calls.push(next);
        }
        Guarded(owner, [&] { method(&owner); });
    }
}

// ---- start and end

void World::Begin()
{
    Quit();
    {
        const std::lock_guard lock(s_postLock);
        s_posted.clear(); // these were meant for the previous world
    }
    ForgetBackgroundWork();
    quitting = false;
    gameTime = realTime = frameTime = realFrameTime = m_physicsRest = 0;
    timeScale = 1;
    frame = 0;
}

void World::Quit()
{
    quitting = true;
    if (m_endsAll) return; // called again by an object that is being destroyed
    m_endsAll = true;
    TellAll([](Component& component) { component.Quit(); });
    while (!roots.empty()) roots.back()->DestroyNow();
    m_endsAll = false;
    if (!stepping) Bury();
}

template <class Call>
void World::TellAll(Call call)
{
    for (Component* component : Ordered())
        if (component->IsActive()) Guarded(*component, [&] { call(*component); });
}

void World::TellPaused(bool paused)
{
    TellAll([paused](Component& component) { paused ? component.AppPaused() : component.AppResumed(); });
}
void World::TellFocus(bool focused)
{
    TellAll([focused](Component& component) { component.Focus(focused); });
}

void Engine::Begin() { World::Get().Begin(); }
void Engine::Step(double gameSeconds, double realSeconds) { World::Get().Step(gameSeconds, realSeconds); }
void Engine::Quit() { World::Get().Quit(); }
bool Engine::IsQuitting() { return World::Get().quitting; }

void Engine::AddToFrame(FrameStep step, void (*work)())
{
    auto& list = FrameWork()[static_cast<std::size_t>(step)];
    if (std::find(list.begin(), list.end(), work) == list.end()) list.push_back(work);
}

void Engine::Post(std::function<void()> work)
{
    const std::lock_guard lock(s_postLock);
    s_posted.push_back(std::move(work));
}

void Engine::Pause() { World::Get().TellPaused(true); }
void Engine::Resume() { World::Get().TellPaused(false); }
void Engine::Focus(bool focused) { World::Get().TellFocus(focused); }

double Clock::Game() { return World::Get().gameTime; }
double Clock::Frame() { return World::Get().frameTime; }
double Clock::Real() { return World::Get().realTime; }
double Clock::RealFrame() { return World::Get().realFrameTime; }
std::uint32_t Clock::Frames() { return World::Get().frame; }
double Clock::TimeScale() { return World::Get().timeScale; }
void Clock::SetTimeScale(double scale) { World::Get().timeScale = std::clamp(scale, 0.0, 10.0); }

} // namespace kelmor
