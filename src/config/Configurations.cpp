#include "config/Configurations.h"

#include "config/Session.h"
#include "config/Spreadsheet.h"
#include "config/Values.h"
#include "engine/Log.h"
#include "engine/Numbers.h"

#include <algorithm>

namespace kelmor
{
namespace
{
Session<Configurations> s_store;
}

std::uint32_t Configurations::s_changes = 0;

Configurations& Configuration() { return *s_store; }

const ConfigEntry* ConfigEntries::Find(std::string_view key) const
{
    const auto place = m_places.find(key);
    return place == m_places.end() ? nullptr : &m_entries[place->second];
}

ConfigEntry& ConfigEntries::Make(std::string_view key)
{
    const auto [place, isNew] = m_places.emplace(key, m_entries.size());
    if (isNew) m_entries.push_back({std::string(key)});
    return m_entries[place->second];
}

std::string ConfigEntries::Get(std::string_view key, std::string_view fallback) const
{
    const ConfigEntry* entry = Find(key);
    return entry ? entry->val : std::string(fallback);
}

template <class T>
T ConfigEntries::Read(std::string_view key, T fallback) const
{
    const ConfigEntry* entry = Find(key);
    return entry ? Parse<T>(entry->val).value_or(fallback) : fallback;
}
int ConfigEntries::GetInt(std::string_view key, int fallback) const { return Read(key, fallback); }
float ConfigEntries::GetFloat(std::string_view key, float fallback) const { return Read(key, fallback); }
bool ConfigEntries::GetBool(std::string_view key, bool fallback) const { return Read(key, fallback); }

Color Configurations::GetColor(std::string_view key, const Color& fallback) const
{
    const ConfigEntry* entry = Find(key);
    if (!entry || entry->val.empty()) return fallback;
    try {
        return KUtility::ToColor(entry->val);
    } catch (const std::exception& failure) {
        LogError("Failed to parse color \"{}\" for key=\"{}\", exception: {}", entry->val, key, failure.what());
        return fallback;
    }
}

void Configurations::Put(std::string_view key, std::string_view value, std::string_view tag)
{
    ConfigEntry& entry = Make(key);
    entry.val = value;
    entry.tag = tag;
    ++s_changes;
}

void Configurations::Clear()
{
    m_entries.clear();
    m_places.clear();
    ++s_changes;
}

bool Configurations::Load(std::string_view content, std::string_view tag)
{
    try {
        for (const auto& [key, value] : PropertyFile::ReadString(content)) Put(key, value, tag);
        return true;
    } catch (const std::exception& failure) {
        LogWarning("Exception when loading configurations. \"{}\".", failure.what());
        return false;
    }
}

void Configurations::LoadSheet(std::string_view column, bool emptyIsWrong)
{
    const Spreadsheet sheet("GameConfig");
    if (!sheet.ContainsHeading("Key")) throw std::runtime_error("there is no such sheet");
    for (const Spreadsheet::Tab& tab : sheet.Tabs()) {
        for (int row = 0; row < static_cast<int>(tab.rows.size()); ++row) {
            const std::string_view key = sheet.GetValue(tab.name, "Key", row, {});
            const std::string_view value = sheet.GetValue(tab.name, column, row, {});
            if (key.empty() || (value.empty() && emptyIsWrong))
                LogError("Wrong game config, key:{} value:{}", key, value);
            else if (!value.empty())
                Put(key, value, "gameconfig");
        }
    }
}

bool Configurations::LoadGameConfig()
{
    try {
        LoadSheet("Value", true);
        return true;
    } catch (const std::exception& failure) {
        LogWarning("Exception when loading game configurations. \"{}\".", failure.what());
        return false;
    }
}

bool Configurations::LoadDevGameConfig()
{
    try {
        LoadSheet("Dev Value", false);
        return true;
    } catch (const std::exception& failure) {
        LogWarning("Exception when loading game dev configurations. \"{}\".", failure.what());
        return false;
    }
}

Properties Configurations::GetEntries(std::initializer_list<std::string_view> excludeTags) const
{
    Properties entries;
    for (const ConfigEntry& entry : m_entries)
        if (std::find(excludeTags.begin(), excludeTags.end(), entry.tag) == excludeTags.end())
            entries.emplace_back(entry.key, entry.val);
    return entries;
}

} // namespace kelmor
