#include "assets/AssetManifest.h"

#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Text.h"

#include <algorithm>
#include <stdexcept>

namespace kelmor
{
namespace
{
template <class Number>
Number ReadNumber(const std::string& text, const char* what)
{
    if (const auto number = Parse<Number>(text)) return *number;
    throw std::invalid_argument(fmt::format("Failed to parse {}.", what));
}

AssetManifestEntry ReadLine(const std::string& line)
{
    const std::vector<std::string> fields = Split(line, ',');
    if (fields.size() < 4) throw std::invalid_argument(fmt::format("\"{}\" has fewer than four fields.", line));
    if (!IsSafeAssetName(fields[0])) throw std::invalid_argument(fmt::format("\"{}\" is no bundle's name.", fields[0]));
    return {.asset = fields[0],
            .crc = ReadNumber<std::uint32_t>(fields[1], "crc"),
            .size = ReadNumber<std::int64_t>(fields[2], "size"),
            .version = ReadNumber<std::int32_t>(fields[3], "version")};
}

bool IsSame(const AssetManifestEntry& a, const AssetManifestEntry& b) { return a.crc == b.crc && a.version == b.version; }
} // namespace

std::string AssetManifestEntry::ToString() const { return fmt::format("[Asset {} CRC({}) VER({})]", asset, crc, version); }

std::optional<std::vector<AssetManifestEntry>> AssetManifestEntry::LoadString(std::string_view content)
try {
    std::vector<AssetManifestEntry> entries;
    for (const std::string& line : SplitAny(content, "\r\n"))
        if (!line.empty()) entries.push_back(ReadLine(line));
    return entries;
} catch (const std::invalid_argument& failure) {
    LogWarning("Failed to load asset manifest: {}", failure.what());
    return {};
}

std::string AssetManifestEntry::SaveString(std::span<const AssetManifestEntry> entries)
{
    std::string text;
    for (const auto& [asset, crc, size, version, url, isUpdating] : entries)
        text += fmt::format("{},{},{},{}\r\n", asset, crc, size, version);
    return text;
}

bool IsSafeAssetName(std::string_view name)
{
    return !name.starts_with('/') && name.find_first_of("\\?#") == name.npos && name.find("..") == name.npos;
}

std::vector<AssetManifestEntry> CompareManifest(std::span<const AssetManifestEntry> oldEntries,
                                                std::span<const AssetManifestEntry> newEntries)
{
    std::unordered_map<std::string_view, const AssetManifestEntry*> known;
    for (const AssetManifestEntry& entry : oldEntries) known[entry.asset] = &entry;
    std::vector<AssetManifestEntry> changed;
    std::ranges::copy_if(newEntries, std::back_inserter(changed), [&](const AssetManifestEntry& entry) {
        const auto before = known.find(entry.asset);
        return before == known.end() || !IsSame(*before->second, entry);
    });
    return changed;
}

const AssetManifestEntry* AssetManifests::Find(std::string_view asset) const
{
    const auto& table = all.empty() ? buildin : all;
    const auto found = table.find(asset);
    return found == table.end() ? nullptr : &found->second;
}

bool AssetManifests::IsCurrent(const AssetManifestEntry& entry) const
{
    const AssetManifestEntry* known = Find(entry.asset);
    return known && (IsSame(*known, entry) || (entry.version > 0 && known->version > entry.version));
}

std::vector<AssetManifestEntry> AssetManifests::Enter(std::span<const AssetManifestEntry> entries)
{
    std::vector<AssetManifestEntry> changed;
    for (const AssetManifestEntry& entry : entries) {
        const auto known = all.find(entry.asset);
        if (known != all.end() && !known->second.url.empty() && known->second.version > entry.version) continue; // a hot update
        all.insert_or_assign(entry.asset, entry);
        const auto own = buildin.find(entry.asset);
        if (own != buildin.end() && IsSame(own->second, entry)) continue;
        if (own != buildin.end()) buildin.erase(own);
        changed.push_back(entry);
    }
    return changed;
}

void AssetManifests::Replace(AssetManifestEntry entry)
{
    buildin.erase(entry.asset);
    all.insert_or_assign(entry.asset, std::move(entry));
}

} // namespace kelmor
