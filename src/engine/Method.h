#pragma once

#include "engine/Ref.h"

#include <cstring>
#include <utility>

// A method, function or small lambda. It needs no heap memory and can be compared: two are equal if they call the same method
// of the same object.
namespace kelmor
{

template <class Arg>
using Pass = std::conditional_t<std::is_reference_v<Arg>, Arg, const Arg&>;

template <class... Args>
class Method
{
public:
    Method() = default;

    // The method may also take no arguments.
    template <class Owner, class Result, class... Params>
    Method(Result (Owner::*method)(Params...))
    {
        static_assert(std::derived_from<Owner, Living>, "only components and other living things are called by method");
        Keep(method);
        m_call = [](Living* self, const unsigned char* bytes, Pass<Args>... args) {
            Result (Owner::*method)(Params...);
            std::memcpy(&method, bytes, sizeof method);
            auto& owner = static_cast<Owner&>(*self);
            if constexpr (std::is_invocable_v<decltype(method), Owner&, Pass<Args>...>)
                static_cast<void>((owner.*method)(args...));
            else {
                static_assert(sizeof...(Params) == 0, "the method's parameters don't fit what it will be given");
                static_cast<void>((owner.*method)());
            }
        };
    }

    template <class Callable>
        requires(!std::is_member_pointer_v<Callable> && !std::derived_from<Callable, Method>)
    Method(Callable callable)
    {
        static_assert(std::is_trivially_copyable_v<Callable>, "capture references and plain values only");
        Keep(callable);
        m_call = [](Living*, const unsigned char* bytes, Pass<Args>... args) {
            alignas(Callable) unsigned char copy[sizeof(Callable)];
            std::memcpy(copy, bytes, sizeof copy);
            auto& callable = *reinterpret_cast<Callable*>(copy);
            if constexpr (std::is_invocable_v<Callable&, Pass<Args>...>)
                static_cast<void>(callable(args...));
            else
                static_cast<void>(callable());
        };
    }

    void operator()(Living* self, Pass<Args>... args) const { m_call(self, m_bytes, args...); }
    explicit operator bool() const { return m_call != nullptr; }
    friend bool operator==(const Method& a, const Method& b)
    {
        return a.m_call == b.m_call && std::memcmp(a.m_bytes, b.m_bytes, sizeof a.m_bytes) == 0;
    }

private:
    template <class What>
    void Keep(const What& what)
    {
        static_assert(sizeof(What) <= sizeof m_bytes, "capture less: two pointers fit");
        std::memcpy(m_bytes, &what, sizeof what);
    }

    using Call = void (*)(Living*, const unsigned char*, Pass<Args>...);
    Call m_call = nullptr;
    alignas(void*) unsigned char m_bytes[2 * sizeof(void*)] = {};
};

} // namespace kelmor
