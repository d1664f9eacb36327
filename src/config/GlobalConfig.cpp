#include "config/GlobalConfig.h"

#include "engine/Text.h"

namespace kelmor
{

std::optional<std::int64_t> GlobalConfig::FindNamed(std::span<const EnumEntry> entries, std::string_view text)
{
    for (const EnumEntry& entry : entries)
        if (EqualsIgnoringCase(entry.name, text)) return entry.value;
    return numbers::ParseEntryContaining(entries, text);
}

} // namespace kelmor
