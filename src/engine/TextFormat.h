#pragma once

#include "engine/Numbers.h"

#include <concepts>
#include <span>
#include <string>
#include <string_view>
#include <variant>

// Fills patterns from design tables and code. The result doesn't depend on the system's language.
//     Format("{0} of {1:N0}", 5, 12000)        5 of 12,000
// Formats after the colon: N0 groups thousands, f1 sets the decimals, d2 the minimum digits, p0 gives per cent, 00.0 sets
// minimum digits and decimals. A number after a comma sets the minimum width; a negative one aligns to the left. "{{" and "}}"
// are braces. If the pattern is invalid or an argument is missing, the pattern is returned unchanged. The same is true if there
// are no arguments.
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

    // Returns nothing if the format is unknown.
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
