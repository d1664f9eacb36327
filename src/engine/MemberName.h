#pragma once

#include <string_view>
#include <utility>

namespace kelmor::detail
{

// What the compiler calls the member: "heroName" for &GameScreenHero::heroName.
template <auto Member>
constexpr std::string_view MemberName()
{
    constexpr std::string_view text = __PRETTY_FUNCTION__; // ... [Member = &kelmor::GameScreenHero::heroName]
    constexpr std::size_t end = text.rfind(']');
    constexpr std::size_t start = text.rfind(':', end) + 1;
    return text.substr(start, end - start);
}

template <class Owner, class Value>
Value ValueOf(Value Owner::*);
template <class Owner, class Value>
Owner OwnerOf(Value Owner::*);

} // namespace kelmor::detail
