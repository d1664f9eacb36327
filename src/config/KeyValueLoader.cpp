#include "config/KeyValueLoader.h"

#include "config/Spreadsheet.h"
#include "engine/Log.h"
#include "engine/Numbers.h"

namespace kelmor
{

void KeyValueLoader::LoadData(std::string sheetName)
{
    m_fileName = std::move(sheetName);
    m_datas.clear();
    const Spreadsheet sheet(m_fileName);
    for (const Spreadsheet::Tab& tab : sheet.Tabs())
        for (int row = 0; row < static_cast<int>(tab.rows.size()); ++row) {
            const std::string_view key = sheet.GetValue(tab.name, "Key", row, {});
            const std::string_view value = sheet.GetValue(tab.name, "Value", row, {});
            if (!key.empty() && !m_datas.try_emplace(std::string(key), value).second)
                LogError("KeyValueLoader ({}) Contains duplicate key: {} ==> {}", m_fileName, key, value);
        }
}

std::string KeyValueLoader::GetValue(std::string_view key) const
{
    const auto found = m_datas.find(key);
    if (found == m_datas.end())
        LogError("KeyValueLoader ({}) {} is not found", m_fileName, key);
    else if (found->second.empty())
        LogError("KeyValueLoader ({}) {} : value is empty", m_fileName, key);
    else
        return found->second;
    return {};
}

template <class T>
T KeyValueLoader::Get(std::string_view key, T fallback, const char* kind) const
{
    const std::string value = GetValue(key);
    if (value.empty()) return fallback;
    if (const auto parsed = Parse<T>(value)) return *parsed;
    LogError("KeyValueLoader ({}) {} : {} is not {}", m_fileName, key, value, kind);
    return fallback;
}

int KeyValueLoader::GetInt(std::string_view key, int fallback) const { return Get(key, fallback, "an int"); }
float KeyValueLoader::GetFloat(std::string_view key, float fallback) const { return Get(key, fallback, "a float"); }
bool KeyValueLoader::GetBool(std::string_view key, bool fallback) const { return Get(key, fallback, "a bool"); }

} // namespace kelmor
