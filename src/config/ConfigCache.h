#pragma once

#include "config/Configurations.h"
#include "engine/Object.h"

namespace kelmor
{

// Settings that come with a scene. They are separate from the layers of the global settings.
class ConfigCache : public ConfigEntries
{
public:
    ConfigCache() = default;
    explicit ConfigCache(std::vector<ConfigEntry> entries); // throws if a key is given twice

    void Update(const std::vector<ConfigEntry>& entries); // known keys keep their tag
    Event<ConfigCache&> OnUpdated;

    // The core's cache; null while there is no core.
    inline static ConfigCache* s_current = nullptr;
};

// A component that adds the settings of its scene, as lines of key=value, when it is created.
class ConfigData : public Component
{
    COMPONENT(ConfigData)
public:
    std::vector<std::string> configs;

private:
    void Created() override;
};

} // namespace kelmor
