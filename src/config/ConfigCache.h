#pragma once

#include "config/Configurations.h"
#include "engine/Object.h"

namespace kelmor
{

// Settings that scenes bring along. They stand beside the store and take no part in its layers.
class ConfigCache : public ConfigEntries
{
public:
    ConfigCache() = default;
    explicit ConfigCache(std::vector<ConfigEntry> entries); // throws for a key given twice

    void Update(const std::vector<ConfigEntry>& entries); // a known key keeps its tag
    Event<ConfigCache&> OnUpdated;

    // The core's own one; null while there is no core.
    inline static ConfigCache* s_current = nullptr;
};

// Lies in a scene and hands its settings over as soon as it is there: lines of key=value.
class ConfigData : public Component
{
    COMPONENT(ConfigData)
public:
    std::vector<std::string> configs;

private:
    void Created() override;
};

} // namespace kelmor
