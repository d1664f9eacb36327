#include "engine/World.h"

#include "engine/Log.h"
#include "engine/RealLater.h"

#include <algorithm>

namespace kelmor
{

Component::~Component()
{
    // Normally there are none left, except if the component never belonged to an object.
    while (m_belongings) m_belongings->Leave();
}

std::string Component::Who() const
{
    const std::string type(GetType().name);
    return m_object ? fmt::format("{} on '{}'", type, m_object->Name()) : type;
}

void Component::SetEnabled(bool enabled)
{
    m_enabled = enabled;
    World::Get().Switch(*this);
}

void Component::SendUp(MessageNumber message, const void* argument) const
{
    if (m_object) m_object->SendUp(message, argument);
}

void Component::Tell(MessageNumber message, const void* argument) const
{
    if (m_object) m_object->Tell(message, argument);
}

void Component::Destroy()
{
    if (IsAlive()) World::Get().doomedComponents.push_back(*this);
}

void Component::DestroyNow()
{
    if (m_ending) return;
    Object& object = *m_object;
    World::Get().End(*this);
    std::erase(object.m_components, this);
}

void Component::AddLater(double seconds, double every, const Method<>& method)
{
    if (!IsAlive()) return;
    World& world = World::Get();
    auto* call = new DelayedCall(*this, every, method);
    world.delayedCalls.push({world.gameTime + std::max(seconds, 0.0), ++world.order, world.frame, *call});
}

void AddRealLater(Component& owner, double seconds, const Method<>& method)
{
    if (!owner.IsAlive()) return;
    World& world = World::Get();
    auto* call = new DelayedCall(owner, -1, method);
    world.realCalls.push({world.realTime + std::max(seconds, 0.0), ++world.order, world.frame, *call});
}

void Component::CancelLater(const Method<>& method)
{
    for (Belonging* belonging = m_belongings; belonging;) {
        Belonging* next = belonging->m_next;
        if (auto* call = dynamic_cast<DelayedCall*>(belonging); call && call->method == method) delete call;
        belonging = next;
    }
}

bool Component::IsLaterPending(const Method<>& method) const
{
    for (const Belonging* belonging = m_belongings; belonging; belonging = belonging->m_next)
        if (const auto* call = dynamic_cast<const DelayedCall*>(belonging); call && call->method == method) return true;
    return false;
}

Belonging::Belonging(Component& owner) : m_owner(&owner), m_next(owner.m_belongings), m_link(&owner.m_belongings)
{
    if (m_next) m_next->m_link = &m_next;
    owner.m_belongings = this;
}

Belonging::~Belonging() { Leave(); }

void Belonging::Leave()
{
    if (!m_link) return;
    *m_link = m_next;
    if (m_next) m_next->m_link = m_link;
    m_next = nullptr;
    m_link = nullptr;
}

} // namespace kelmor
