#pragma once

#include <concepts>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <typeinfo>

// References that die with their object: they read as null once it is gone, and cost an index and a generation.
// Nobody keeps a plain pointer over a frame.
namespace kelmor
{

// Whatever a Ref can point to: objects, components, processes.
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
    // From now on every Ref reads as null; the memory may go later.
    void EndLife();

private:
    template <class T>
    friend class Ref;
    static std::uint32_t s_nobody;
    static std::uint32_t* s_lives; // the current life at each place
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

    // Throws DeadReference; the guard round each handler, update, delayed call and process logs it.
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
            living = dynamic_cast<const Living*>(target); // an interface that components implement
        if (!living) ThrowDeadReference(typeid(T));
        m_target = target;
        m_place = living->m_place;
        m_life = living->m_life;
    }

    T* m_target = nullptr;
    std::uint32_t m_place = 0;
    std::uint32_t m_life = 1; // nobody ever lives at place 0
};

} // namespace kelmor
