#pragma once

#include <concepts>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <typeinfo>

// References that become null when their object is destroyed. They consist of an index and a generation. Use them instead of
// plain pointers for everything that is kept longer than a frame.
namespace kelmor
{

// The base of everything that a Ref can refer to: objects, components, processes.
class Living
{
public:
    Living(const Living&) = delete;
    Living& operator=(const Living&) = delete;

    bool IsAlive() const { return s_lives[m_place] == m_life; }
    // Type and name, for the log.
    virtual std::string Who() const;

protected:
    Living();
    virtual ~Living();
    // Makes all references to this null. The memory may be freed later.
    void EndLife();

private:
    template <class T>
    friend class Ref;
    static std::uint32_t s_nobody;
    static std::uint32_t* s_lives; // the current generation at each index
    std::uint32_t m_place;
    std::uint32_t m_life;
};

struct DeadReference : std::runtime_error
{
    using std::runtime_error::runtime_error;
};
[[noreturn]] void ThrowDeadReference(const std::type_info& type);

template <class T>
class Ref
{
public:
    constexpr Ref() = default;
    constexpr Ref(std::nullptr_t) {}
    Ref(T& target) { Point(&target); }
    Ref(T* target)
    {
        if (target) Point(target);
    }
    template <class U>
        requires std::convertible_to<U*, T*>
    Ref(const Ref<U>& other) : m_target(other.m_target), m_place(other.m_place), m_life(other.m_life)
    {}

    T* Get() const { return Living::s_lives[m_place] == m_life ? m_target : nullptr; }
    explicit operator bool() const { return Living::s_lives[m_place] == m_life; }

    // Throws DeadReference if the object no longer exists. The engine catches and logs it for each handler, update, delayed
    // call and process.
    T* operator->() const
    {
        if (T* target = Get()) [[likely]]
            return target;
        ThrowDeadReference(typeid(T));
    }
    T& operator*() const { return *operator->(); }

    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }

private:
    template <class U>
    friend class Ref;

    void Point(T* target)
    {
        const Living* living;
        if constexpr (std::derived_from<T, Living>)
            living = target;
        else
            living = dynamic_cast<const Living*>(target); // T may be an interface that components implement
        if (!living) ThrowDeadReference(typeid(T));
        m_target = target;
        m_place = living->m_place;
        m_life = living->m_life;
    }

    T* m_target = nullptr;
    std::uint32_t m_place = 0;
    std::uint32_t m_life = 1; // index 0 is never used, so its generation never matches
};

} // namespace kelmor
