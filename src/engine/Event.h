#pragma once

#include "engine/Method.h"

#include <algorithm>
#include <string_view>
#include <vector>

namespace kelmor
{

void LogFailure(std::string_view where);

// Told at once, in the order of subscription. A connection belongs to the listener and ends with it; the same method
// of the same object counts once. Handlers may add, remove, destroy and raise again: changes count from the next
// raise, but who is destroyed is skipped at once. A failing handler is logged and the next one runs.
//     Event<int> onLevelChanged;                       in who tells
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
    // Ends with a third one as well: what a screen hears of its present provider ends with that attachment.
    void Add(Living& listener, Method<Args...> method, Living& until)
    {
        AddSlot({Ref<Living>(listener), true, method, Ref<Living>(until), true});
    }
    // For managers that are functions over a session: connected as long as the event lives.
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
            const Slot slot = m_slots[i]; // handlers may grow the list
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
        std::uint32_t added = 0;   // the raise that was latest then
        std::uint32_t removed = 0; // likewise; 0: not removed
        bool IsOpen() const { return (!bound || listener) && (!hasUntil || until); }
    };

    void AddSlot(Slot slot)
    {
        for (const Slot& other : m_slots)
            if (!other.removed && other.IsOpen() && other.bound == slot.bound && other.listener == slot.listener &&
                other.method == slot.method)
                return;
        // Listeners come and go, also where nothing is told for hours.
        if (m_depth == 0 && m_slots.size() == m_slots.capacity()) Tidy();
        slot.added = m_raises;
        m_slots.push_back(slot);
    }

    // Lets go of those that hear nothing any more.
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

// One slot: the last writer owns it, empty is fine.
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
