#pragma once

#include "engine/Numbers.h"

#include <concepts>
#include <span>
#include <string>
#include <string_view>
#include <variant>

// Patterns from tables and code, filled the same whatever language the system speaks.
//     Format("{0} of {1:N0}", 5, 12000)        5 of 12,000
// After the colon: N0 groups, f1 fixed decimals, d2 least digits, p0 per cent, 00.0 least digits and decimals; before
// it, after a comma, the least width (negative: text to the left). "{{" and "}}" are braces.
// A broken pattern or a missing argument gives the pattern unfilled; without arguments a pattern stays as it is.
namespace kelmor
{

class TextArg
{
public:
    TextArg(bool value) : m_value(std::string_view(value ? "True" : "False")) {}
    TextArg(std::signed_integral auto value) : m_value(static_cast<std::int64_t>(value)) {}
    TextArg(std::unsigned_integral auto value) : m_value(static_cast<std::uint64_t>(value)) {}
    TextArg(float value) : m_value(value) {}
    TextArg(double value) : m_value(value) {}
    template <class T>
        requires std::convertible_to<const T&, std::string_view>
    TextArg(const T& value) : m_value(std::string_view(value))
    {}
    template <class E>
        requires std::is_enum_v<E>
    TextArg(E value) : m_value(EnumName(value))
    {}

    // Nothing if there is no such format.
    std::optional<std::string> Written(std::string_view format) const;

private:
    std::variant<std::int64_t, std::uint64_t, float, double, std::string_view, std::string> m_value;
};

std::string FormatList(std::string_view pattern, std::span<const TextArg> arguments);

template <class... Args>
std::string Format(std::string_view pattern, const Args&... args)
{
    if constexpr (sizeof...(Args) == 0) {
        return std::string(pattern);
    } else {
        const TextArg arguments[] = {TextArg(args)...};
        return FormatList(pattern, arguments);
    }
}

} // namespace kelmor
