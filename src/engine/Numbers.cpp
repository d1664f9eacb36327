#include "engine/Numbers.h"

#include "engine/Find.h"
#include "engine/Text.h"

#include <algorithm>
#include <charconv>
#include <fmt/core.h>

namespace kelmor::numbers
{
namespace
{
template <class T, class... Base>
std::optional<T> ReadWhole(std::string_view text, Base... base)
{
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, base...);
    if (error != std::errc() || end != text.data() + text.size()) return {};
    return value;
}

std::optional<std::int64_t> NamedValue(std::span<const EnumEntry> entries, std::string_view name)
{
    const auto* found = FindIn(entries, name, &EnumEntry::name);
    if (!found) return {};
    return found->value;
}

// "... [Values = <kelmor::Day::Monday, (kelmor::Day)1, (anonymous namespace)::Odd>]"
void AddEntries(std::vector<EnumEntry>& entries, std::string_view spelled, auto valueAt)
{
    spelled.remove_prefix(std::min(spelled.find('<') + 1, spelled.size()));
    for (int i = 0; !spelled.empty(); ++i) {
        const std::size_t end = std::min(spelled.find_first_of(",>"), spelled.size());
        const std::string_view value = spelled.substr(0, end);
        const std::string_view name = value.substr(value.find_last_of(": )") + 1);
        if (!name.empty() && name.front() != '-' && (name.front() < '0' || name.front() > '9'))
            entries.push_back({valueAt(i), name});
        spelled.remove_prefix(std::min(end + 1, spelled.size()));
        if (spelled == "]") break;
    }
}
} // namespace

template <class T>
std::optional<T> ParseNumber(std::string_view text)
{
    text = Trim(text);
    if (text.starts_with('+')) {
        text.remove_prefix(1);
        if (text.starts_with('-')) return {};
    }
    // Reject "inf" and "nan", which the library accepts.
    if (text.find_first_not_of("0123456789+-.eE") != text.npos) return {};
    return ReadWhole<T>(text);
}
template <>
std::optional<bool> ParseNumber<bool>(std::string_view text)
{
    text = Trim(text);
    if (EqualsIgnoringCase(text, "true")) return true;
    if (EqualsIgnoringCase(text, "false")) return false;
    return {};
}
template std::optional<std::int16_t> ParseNumber(std::string_view);
template std::optional<std::uint16_t> ParseNumber(std::string_view);
template std::optional<int> ParseNumber(std::string_view);
template std::optional<unsigned> ParseNumber(std::string_view);
template std::optional<long> ParseNumber(std::string_view);
template std::optional<unsigned long> ParseNumber(std::string_view);
template std::optional<long long> ParseNumber(std::string_view);
template std::optional<unsigned long long> ParseNumber(std::string_view);
template std::optional<float> ParseNumber(std::string_view);
template std::optional<double> ParseNumber(std::string_view);

std::vector<EnumEntry> ReadEntries(std::string_view range, int first, std::string_view flags)
{
    std::vector<EnumEntry> entries;
    AddEntries(entries, range, [first](int i) { return std::int64_t{first} + i; });
    AddEntries(entries, flags, [](int i) { return std::int64_t{1} << (kFirstFlag + i); });
    return entries;
}

std::optional<std::int64_t> ParseEntry(std::span<const EnumEntry> entries, std::string_view text)
{
    if (const auto number = ParseNumber<std::int64_t>(text)) return number;
    std::int64_t value = 0;
    for (const std::string& name : Split(text, ',')) {
        const auto part = NamedValue(entries, Trim(name));
        if (!part) return {};
        value |= *part;
    }
    return value;
}

std::optional<std::int64_t> ParseEntryContaining(std::span<const EnumEntry> entries, std::string_view text)
{
    if (text.empty()) return {};
    const std::string wanted = ToUpper(text);
    for (const EnumEntry& entry : entries)
        if (ToUpper(entry.name).find(wanted) != std::string::npos) return entry.value;
    return {};
}

std::string EntryName(std::span<const EnumEntry> entries, std::int64_t value)
{
    const auto* found = FindIn(entries, value, &EnumEntry::value);
    return found ? std::string(found->name) : fmt::format("{}", value);
}

} // namespace kelmor::numbers

namespace kelmor
{
std::optional<std::uint32_t> ParseHex(std::string_view text) { return numbers::ReadWhole<std::uint32_t>(Trim(text), 16); }
} // namespace kelmor
