#include "engine/TextFormat.h"

#include "engine/Log.h"
#include "engine/Text.h"

#include <fmt/format.h>

namespace kelmor
{
namespace
{
constexpr int kWidest = 99;

// "1234567.5" becomes "1,234,567.5".
std::string Grouped(std::string digits)
{
    const std::size_t first = digits.starts_with('-') ? 1 : 0;
    std::size_t at = std::min(digits.find('.'), digits.size());
    while (at > first + 3) digits.insert(at -= 3, 1, ',');
    return digits;
}

// Avoids "-0".
std::string Fixed(double value, int decimals)
{
    std::string digits = fmt::format("{:.{}f}", value, decimals);
    if (digits.starts_with('-') && digits.find_first_not_of("-0.") == digits.npos) digits.erase(0, 1);
    return digits;
}

std::string AtLeast(std::string digits, std::size_t wholeDigits)
{
    const std::size_t first = digits.starts_with('-') ? 1 : 0;
    const std::size_t whole = std::min(digits.find('.'), digits.size()) - first;
    if (whole < wholeDigits) digits.insert(first, wholeDigits - whole, '0');
    return digits;
}

template <class Number>
std::optional<std::string> WriteNumber(Number value, std::string_view format)
{
    constexpr bool kWhole = std::is_integral_v<Number>;
    const auto fixed = [value](int decimals) {
        if constexpr (kWhole)
            return fmt::format("{}", value) + (decimals > 0 ? "." + std::string(decimals, '0') : "");
        else
            return Fixed(value, decimals);
    };
    if (format.empty()) return fmt::format("{}", value);

    if (const std::size_t point = std::min(format.find('.'), format.size()); format.front() == '0' || format.front() == '.') {
        const std::string_view decimals = format.substr(std::min(point + 1, format.size()));
        if (format.size() > kWidest || format.substr(0, point).find_first_not_of('0') != format.npos ||
            decimals.find_first_not_of('0') != decimals.npos)
            return {};
        return AtLeast(fixed(static_cast<int>(decimals.size())), point);
    }

    const std::string_view size = format.substr(1);
    const auto given = Parse<int>(size);
    if (!size.empty() && (!given || size.front() < '0' || size.front() > '9' || *given > kWidest)) return {};
    switch (format.front()) {
    case 'n':
    case 'N':
        return Grouped(fixed(given.value_or(2)));
    case 'f':
    case 'F':
        return fixed(given.value_or(2));
    case 'p':
    case 'P':
        return Grouped(Fixed(static_cast<double>(value) * 100, given.value_or(2))) + "%";
    case 'd':
    case 'D':
        if constexpr (kWhole) return AtLeast(fixed(0), given.value_or(1));
        return {};
    default:
        return {};
    }
}

// "0", "1,-8", "2:N0"
std::optional<std::string> FillPlace(std::string_view place, std::span<const TextArg> arguments)
{
    const std::size_t colon = std::min(place.find(':'), place.size());
    const std::string_view format = place.substr(std::min(colon + 1, place.size()));
    const std::string_view before = place.substr(0, colon);
    const std::size_t comma = std::min(before.find(','), before.size());
    const auto index = Parse<unsigned>(before.substr(0, comma));
    const auto width = comma == before.size() ? 0 : Parse<int>(before.substr(comma + 1));
    if (!index || *index >= arguments.size() || !width || std::abs(*width) > kWidest) return {};
    auto written = arguments[*index].Written(format);
    if (!written) return {};
    const std::size_t length = Length16(*written);
    const std::size_t least = static_cast<std::size_t>(std::abs(*width));
    if (length < least) written->insert(*width > 0 ? 0 : written->size(), least - length, ' ');
    return written;
}
} // namespace

std::optional<std::string> TextArg::Written(std::string_view format) const
{
    return std::visit(
        [format](const auto& value) -> std::optional<std::string> {
            if constexpr (std::is_arithmetic_v<std::decay_t<decltype(value)>>)
                return WriteNumber(value, format);
            else
                return std::string(value);
        },
        m_value);
}

std::string FormatList(std::string_view pattern, std::span<const TextArg> arguments)
{
    if (arguments.empty()) return std::string(pattern);
    std::string filled;
    for (std::string_view rest = pattern; !rest.empty();) {
        const std::size_t brace = std::min(rest.find_first_of("{}"), rest.size());
        filled += rest.substr(0, brace);
        rest.remove_prefix(brace);
        if (rest.size() >= 2 && rest[0] == rest[1]) {
            filled += rest[0];
            rest.remove_prefix(2);
        } else if (!rest.empty()) {
            const std::size_t end = rest.find('}');
            const auto text = end != rest.npos && end > 0 ? FillPlace(rest.substr(1, end - 1), arguments) : std::nullopt;
            if (!text) {
                LogError("Format Exception: the text \"{}\" doesn't fit its {} arguments", pattern, arguments.size());
                return std::string(pattern);
            }
            filled += *text;
            rest.remove_prefix(end + 1);
        }
    }
    return filled;
}

} // namespace kelmor
