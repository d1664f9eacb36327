#include "config/Version.h"

#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/Text.h"

#include <algorithm>
#include <fmt/format.h>
#include <stdexcept>

namespace kelmor::KUtility
{

std::optional<std::array<int, VERSION_PARTS>> ParseVersion(std::string_view version)
{
    if (version.empty()) return {};
    std::array<int, VERSION_PARTS> numbers{};
    const auto parts = SplitAny(version, "._-");
    for (std::size_t i = 0; i < std::min(parts.size(), numbers.size()); ++i) {
        if (parts[i].empty()) continue;
        const auto number = Parse<int>(parts[i]);
        if (!number) return {};
        numbers[i] = *number;
    }
    return numbers;
}

int CompareVersion(std::string_view version1, std::string_view version2)
{
    const auto first = ParseVersion(version1);
    if (!first) throw std::invalid_argument(fmt::format("Invalid version1 format! \"{}\"", version1));
    const auto second = ParseVersion(version2);
    if (!second) throw std::invalid_argument(fmt::format("Invalid version2 format! \"{}\"", version2));
    return *first > *second ? 1 : *first < *second ? -1 : 0;
}

bool IsBuiltinCharacter(std::string_view pureName)
{
    static constexpr std::string_view kNames[] = {"hc001", "hc002",  "hc019",   "hc101",  "inf",   "ins",   "rng",
                                                  "mc001", "mc001b", "mc001bt", "mc001t", "mc002", "mc002t"};
    return Contains(kNames, pureName);
}

std::optional<std::string> GetCharacterAssetBundleName(std::string_view modelName)
{
    constexpr std::string_view kPrefixes[] = {"RIG_", "PFB_"};
    if (std::ranges::none_of(kPrefixes, [&](std::string_view prefix) { return modelName.starts_with(prefix); })) return {};
    modelName.remove_prefix(kPrefixes[0].size());
    const std::string name = ToLower(modelName.substr(0, modelName.find('_')));
    return (IsBuiltinCharacter(name) ? "char_" : "add_char_") + name;
}

} // namespace kelmor::KUtility
