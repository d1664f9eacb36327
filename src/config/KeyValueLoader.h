#pragma once

#include "config/TextMap.h"

namespace kelmor
{

// Reads a sheet with the columns "Key" and "Value" as settings. Missing values return the default and log an error.
class KeyValueLoader
{
public:
    void LoadData(std::string sheetName); // replaces what was loaded before
    const std::string& FileName() const { return m_fileName; }

    std::string GetValue(std::string_view key) const;
    int GetInt(std::string_view key, int fallback) const;
    float GetFloat(std::string_view key, float fallback) const;
    bool GetBool(std::string_view key, bool fallback) const;

private:
    template <class T>
    T Get(std::string_view key, T fallback, const char* kind) const;
    std::string m_fileName;
    TextMap<std::string> m_datas;
};

} // namespace kelmor
