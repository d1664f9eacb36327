#pragma once

#include "config/PropertyFile.h"
#include "config/TextMap.h"
#include "engine/Color.h"

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace kelmor
{

struct ConfigEntry
{
    std::string key;
    std::string val;
    std::string tag; // the layer it came from: "builtin", "saved", "update", "gameconfig"
};

// Texts by key. A missing, empty or invalid value returns the caller's default.
class ConfigEntries
{
public:
    std::string Get(std::string_view key, std::string_view fallback = {}) const; // an empty text is returned if the key exists
    int GetInt(std::string_view key, int fallback) const;
    float GetFloat(std::string_view key, float fallback) const;
    bool GetBool(std::string_view key, bool fallback) const;

protected:
    const ConfigEntry* Find(std::string_view key) const;
    ConfigEntry& Make(std::string_view key);

    std::vector<ConfigEntry> m_entries; // in the order in which the keys were added
    TextMap<std::size_t> m_places;

private:
    template <class T>
    T Read(std::string_view key, T fallback) const;
};

// The game's settings, loaded in layers. A later layer replaces earlier values with the same key.
class Configurations : public ConfigEntries
{
public:
    Configurations() { ++s_changes; }
    ~Configurations() { ++s_changes; }
    Configurations(const Configurations&) = delete;
    Configurations& operator=(const Configurations&) = delete;

    Color GetColor(std::string_view key, const Color& fallback = {}) const;

    void Clear();
    // These return false and log the reason if something is wrong. Invalid text changes nothing.
    bool Load(std::string_view content, std::string_view tag);
    bool LoadGameConfig();    // the sheet "GameConfig"
    bool LoadDevGameConfig(); // its column for developers

    Properties GetEntries(std::initializer_list<std::string_view> excludeTags) const;

    // Changes whenever a value may have changed.
    static std::uint32_t Changes() { return s_changes; }

private:
    void Put(std::string_view key, std::string_view value, std::string_view tag);
    void LoadSheet(std::string_view column, bool emptyIsWrong);
    static std::uint32_t s_changes;
};

// The global settings. A soft restart empties them.
Configurations& Configuration();

// Declare a setting beside the code that uses it. The parsed value is cached until the settings change.
//     static const Setting<float> kFlushInterval{"NetworkRequestInterval", 0.1f};
//     if (age > kFlushInterval) Flush();
template <class T>
class Setting
{
public:
    Setting(const char* key, T fallback) : m_key(key), m_fallback(std::move(fallback)), m_value(m_fallback) {}

    const T& Get() const
    {
        if (m_seen != Configurations::Changes()) {
            m_value = Read(Configuration());
            m_seen = Configurations::Changes();
        }
        return m_value;
    }
    operator const T&() const { return Get(); }
    const T& operator*() const { return Get(); }
    const T* operator->() const { return &Get(); }

private:
    T Read(const Configurations& store) const
    {
        if constexpr (std::is_same_v<T, bool>)
            return store.GetBool(m_key, m_fallback);
        else if constexpr (std::is_same_v<T, int>)
            return store.GetInt(m_key, m_fallback);
        else if constexpr (std::is_same_v<T, float>)
            return store.GetFloat(m_key, m_fallback);
        else if constexpr (std::is_same_v<T, Color>)
            return store.GetColor(m_key, m_fallback);
        else
            return store.Get(m_key, m_fallback);
    }

    const char* m_key;
    T m_fallback;
    mutable T m_value;
    mutable std::uint32_t m_seen = 0; // differs from Changes(), so that the first Get reads the value
};

} // namespace kelmor
