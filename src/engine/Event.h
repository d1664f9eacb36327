#pragma once

#include "engine/Method.h"

#include <algorithm>
#include <string_view>
#include <vector>

namespace kelmor
{

void LogFailure(std::string_view where);

// An event that calls its listeners at once, in the order of subscription. The connection ends with the listener. Subscribing
// the same method of the same object again has no effect. Handlers may add and remove listeners, destroy objects and raise the
// event again. New listeners are first called at the next raise; destroyed ones are skipped at once. If a handler throws, the
// error is logged and the next one runs.
//     Event<int> onLevelChanged;                       in the class that raises it
//     On(player.onLevelChanged, &Self::ShowLevel);     in a component that listens
//     onLevelChanged(5);
template <class... Args>
class Event
{
public:
    Event() = default;
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    void Add(Living& listener, Method<Args...> method) { AddSlot({Ref<Living>(listener), true, method}); }
    // Also ends with a third object, `until`. For example, a screen listens to its provider only while that is attached.
    void Add(Living& listener, Method<Args...> method, Living& until)
    {
        AddSlot({Ref<Living>(listener), true, method, Ref<Living>(until), true});
    }
    // For managers that consist of functions: the connection lasts as long as the event.
    void Add(Method<Args...> function) { AddSlot({{}, false, function}); }

    void Remove(Living& listener, Method<Args...> method) { RemoveSlot(&listener, method); }
    void Remove(Method<Args...> function) { RemoveSlot(nullptr, function); }

    void Clear()
    {
        for (Slot& slot : m_slots)
            if (!slot.removed) slot.removed = std::max(m_raises, 1u);
        m_removals = m_depth > 0;
        if (m_depth == 0) m_slots.clear();
    }

    bool HasHandlers() const
    {
        return std::any_of(m_slots.begin(), m_slots.end(), [](const Slot& slot) { return slot.IsOpen() && !slot.removed; });
    }

    void operator()(Pass<Args>... args)
    {
        if (m_slots.empty()) return;
        const std::uint32_t raise = ++m_raises;
        ++m_depth;
        const std::size_t count = m_slots.size();
        bool stale = false;
        for (std::size_t i = 0; i < count; ++i) {
            const Slot slot = m_slots[i]; // a copy, because handlers may add slots
            if (!slot.IsOpen()) {
                stale = true;
                continue;
            }
            if (slot.added >= raise || (slot.removed && slot.removed < raise)) continue;
            try {
                slot.method(slot.listener.Get(), args...);
            } catch (...) {
                LogFailure(slot.bound && slot.listener ? slot.listener->Who() : "event handler");
            }
        }
        if (--m_depth == 0 && (stale || m_removals)) Tidy();
    }

private:
    struct Slot
    {
        Ref<Living> listener;
        bool bound;
        Method<Args...> method;
        Ref<Living> until{};
        bool hasUntil = false;
        std::uint32_t added = 0;   // number of the latest raise when this was added
        std::uint32_t removed = 0; // likewise for the removal; 0: not removed
        bool IsOpen() const { return (!bound || listener) && (!hasUntil || until); }
    };

    void AddSlot(Slot slot)
    {
        for (const Slot& other : m_slots)
            if (!other.removed && other.IsOpen() && other.bound == slot.bound && other.listener == slot.listener &&
                other.method == slot.method)
                return;
        // Removes dead listeners here too, because the event may not be raised for hours.
        if (m_depth == 0 && m_slots.size() == m_slots.capacity()) Tidy();
        slot.added = m_raises;
        m_slots.push_back(slot);
    }

    // Removes the slots of listeners that no longer exist.
    void Tidy()
    {
        std::erase_if(m_slots, [](const Slot& slot) { return slot.removed || !slot.IsOpen(); });
        m_removals = false;
    }

    void RemoveSlot(const Living* listener, const Method<Args...>& method)
    {
        for (auto slot = m_slots.begin(); slot != m_slots.end(); ++slot) {
            if (slot->removed || slot->bound != (listener != nullptr) || slot->listener != listener ||
                !(slot->method == method))
                continue;
            if (m_depth == 0)
                m_slots.erase(slot);
            else {
                slot->removed = m_raises;
                m_removals = true;
            }
            return;
        }
    }

    std::vector<Slot> m_slots;
    std::uint32_t m_raises = 0;
    std::uint16_t m_depth = 0;
    bool m_removals = false;
};

// An event with at most one handler; a new handler replaces the old one. Calling it without a handler does nothing.
template <class... Args>
class Callback
{
public:
    Callback() = default;
    template <class Callable>
        requires(!std::derived_from<Callable, Callback>)
    Callback(Callable function) : m_method(function)
    {}
    Callback(Living& owner, Method<Args...> method) : m_owner(owner), m_bound(true), m_method(method) {}

    explicit operator bool() const { return m_method && (!m_bound || m_owner); }
    friend bool operator==(const Callback&, const Callback&) = default;
    void operator()(Pass<Args>... args) const
    {
        if (*this) m_method(m_owner.Get(), args...);
    }

private:
    Ref<Living> m_owner;
    bool m_bound = false;
    Method<Args...> m_method;
};

} // namespace kelmor
