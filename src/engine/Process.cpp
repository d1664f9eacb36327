#include "engine/World.h"

#include <algorithm>

namespace kelmor
{

Process ProcessBody::get_return_object() { return Process(*this); }

void Process::Stop()
{
    if (ProcessBody* body = m_body.Get()) body->Stop();
}

void ProcessBody::Begin()
{
    process = this;
    m_order = ++World::Get().order;
}

ProcessBody::~ProcessBody()
{
    World& world = World::Get();
    EndLife();
    // If the waiting process started this one, it continues at once, unless this one was stopped from outside.
    for (const Waiter& waiter : m_waiters) (waiter.atOnce && !m_stopping ? world.atOnce : world.woken).push_back(waiter.ticket);
}

bool ProcessBody::OwnerObjectIsActive() const { return Owner().GetObject().IsActive(); }

std::string ProcessBody::OwnerName() const { return Owner().Who() + ", process"; }

WaitTicket ProcessBody::Sleep(std::coroutine_handle<> place)
{
    m_place = place;
    return {Ref<ProcessBody>(*this), ++m_wait};
}

void ProcessBody::Stop()
{
    if (m_stopping) return;
    m_stopping = true;
    if (m_place) Root().destroy(); // if it is running, it ends at its next wait
}

void ProcessBody::Resume() { std::exchange(m_place, nullptr).resume(); }

void ProcessWait::Enter(const WaitTicket& ticket) { m_process.m_body->WhenEnded(ticket, m_part); }

void Waits::UntilNextFrame(const WaitTicket& ticket)
{
    World& world = World::Get();
    world.nextFrameWaits.push_back({0, 0, world.frame, ticket});
}
void Waits::UntilEndOfFrame(const WaitTicket& ticket) { World::Get().endOfFrameWaits.push_back(ticket); }
void Waits::UntilGameTime(const WaitTicket& ticket, double seconds)
{
    World& world = World::Get();
    world.gameWaits.push({world.gameTime + std::max(0.0, seconds), ++world.order, world.frame, ticket});
}
void Waits::UntilRealTime(const WaitTicket& ticket, double seconds)
{
    World& world = World::Get();
    world.realWaits.push({world.realTime + std::max(0.0, seconds), ++world.order, world.frame, ticket});
}
void Waits::UntilTrue(const WaitTicket& ticket, bool (*test)(void*), void* what)
{
    World::Get().testedWaits.push_back({ticket, test, what});
}
void Waits::Wake(const WaitTicket& ticket) { World::Get().woken.push_back(ticket); }

} // namespace kelmor
