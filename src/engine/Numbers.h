#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

// Converts numbers, flags and enumerations from and to text, and rounds numbers.
//     Parse<int>(" +12 ")   Parse<float>("2.5e1")   Parse<bool>("TRUE")   Parse<GameMode>("GAMEMODE_MANOR")
//     EnumName(GAMEMODE_MANOR)
namespace kelmor
{

struct EnumEntry
{
    std::int64_t value;
    std::string_view name;
};

namespace numbers
{
template <class T>
std::optional<T> ParseNumber(std::string_view text); // for whole numbers, float, double and bool

// The compiler's text for each value of a list: the declared name, or a cast if the value has none.
template <auto... Values>
constexpr std::string_view Spell()
{
    return __PRETTY_FUNCTION__;
}
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wenum-constexpr-conversion"
template <class E, int First, int... I>
constexpr std::string_view SpellRange(std::integer_sequence<int, I...>)
{
    return Spell<static_cast<E>(First + I)...>();
}
template <class E, int FirstBit, int... I>
constexpr std::string_view SpellFlags(std::integer_sequence<int, I...>)
{
    return Spell<static_cast<E>(1 << (FirstBit + I))...>();
}
#pragma clang diagnostic pop

inline constexpr int kFirstFlag = 10, kFlags = 21;
std::vector<EnumEntry> ReadEntries(std::string_view range, int first, std::string_view flags);

template <class E>
std::vector<EnumEntry> ReadEntries()
{
    using Whole = std::underlying_type_t<E>;
    constexpr bool kByte = sizeof(Whole) == 1;
    constexpr int kFirst = kByte ? std::numeric_limits<Whole>::min() : std::is_signed_v<Whole> ? -1 : 0;
    static constexpr std::string_view kRange = SpellRange<E, kFirst>(std::make_integer_sequence<int, kByte ? 256 : 514>{});
    if constexpr (sizeof(Whole) < 4) {
        return ReadEntries(kRange, kFirst, {});
    } else {
        static constexpr std::string_view kFlagRange = SpellFlags<E, kFirstFlag>(std::make_integer_sequence<int, kFlags>{});
        return ReadEntries(kRange, kFirst, kFlagRange);
    }
}

std::optional<std::int64_t> ParseEntry(std::span<const EnumEntry> entries, std::string_view text);
std::optional<std::int64_t> ParseEntryContaining(std::span<const EnumEntry> entries, std::string_view text);
std::string EntryName(std::span<const EnumEntry> entries, std::int64_t value);

template <class E>
concept ListsItsNames = requires(E value) { std::span<const EnumEntry>(DeclaredNames(value)); };
} // namespace numbers

// Returns the declared values of an enumeration in ascending order. Values up to 512 and single bits are found automatically.
// An enumeration with other values needs a function beside it that lists them all:
//     std::span<const EnumEntry> DeclaredNames(MessageId);
template <class E>
    requires std::is_enum_v<E>
std::span<const EnumEntry> EnumEntries()
{
    if constexpr (numbers::ListsItsNames<E>) {
        return DeclaredNames(E{});
    } else {
        static const std::vector<EnumEntry> entries = numbers::ReadEntries<E>();
        return entries;
    }
}

// Returns the declared name, or the number if the value isn't declared.
template <class E>
    requires std::is_enum_v<E>
std::string EnumName(E value)
{
    return numbers::EntryName(EnumEntries<E>(), static_cast<std::int64_t>(value));
}

// Parses a value. Surrounding blanks and a sign are allowed. The decimal point is "."; there are no thousands separators.
// Returns nothing if the value is out of range. Flags are "true" and "false" in upper or lower case. Enumerations are given by
// exact name, by number, or as several names separated by commas.
template <class T>
std::optional<T> Parse(std::string_view text)
{
    if constexpr (std::is_enum_v<T>) {
        const auto value = numbers::ParseEntry(EnumEntries<T>(), text);
        if (!value || !std::in_range<std::underlying_type_t<T>>(*value)) return {};
        return static_cast<T>(*value);
    } else {
        return numbers::ParseNumber<T>(text);
    }
}

// Parses hexadecimal digits without "0x", as in colours.
std::optional<std::uint32_t> ParseHex(std::string_view text);

// Finds the first value whose name contains the text, in upper or lower case.
template <class E>
    requires std::is_enum_v<E>
std::optional<E> ParseContaining(std::string_view text)
{
    const auto value = numbers::ParseEntryContaining(EnumEntries<E>(), text);
    if (!value) return {};
    return static_cast<E>(*value);
}

// Converts to a whole number. Values out of range become the nearest possible one, NaN becomes 0.
template <class Whole = int>
Whole Truncate(double value)
{
    constexpr double kEnd = 2.0 * static_cast<double>(std::numeric_limits<Whole>::max() / 2 + 1);
    if (value >= kEnd) return std::numeric_limits<Whole>::max();
    if (value <= static_cast<double>(std::numeric_limits<Whole>::min())) return std::numeric_limits<Whole>::min();
    return value == value ? static_cast<Whole>(value) : Whole{};
}
// The game's normal rounding: halves go to the even neighbour.
template <class Whole = int>
Whole Round(double value)
{
    return Truncate<Whole>(std::nearbyint(value));
}
template <class Whole = int>
Whole RoundHalfUp(double value)
{
    return Truncate<Whole>(std::floor(value + 0.5));
}
template <class Whole = int>
Whole RoundUp(double value)
{
    return Truncate<Whole>(std::ceil(value));
}
template <class Whole = int>
Whole RoundDown(double value)
{
    return Truncate<Whole>(std::floor(value));
}

} // namespace kelmor
