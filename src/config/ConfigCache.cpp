#include "config/ConfigCache.h"

#include "engine/Log.h"

#include <stdexcept>

namespace kelmor
{

ConfigCache::ConfigCache(std::vector<ConfigEntry> entries)
{
    for (ConfigEntry& entry : entries) {
        if (Find(entry.key)) throw std::invalid_argument(fmt::format("the key {} is given twice", entry.key));
        Make(entry.key) = std::move(entry);
    }
}

void ConfigCache::Update(const std::vector<ConfigEntry>& entries)
{
    for (const ConfigEntry& entry : entries) {
        if (Find(entry.key))
            Make(entry.key).val = entry.val;
        else
            Make(entry.key) = entry;
    }
    OnUpdated(*this);
}

void ConfigData::Describe(Type<Self>& type) { type.Fields<&Self::configs>(); }

void ConfigData::Created()
{
    if (ConfigCache* cache = ConfigCache::s_current) {
        std::vector<ConfigEntry> entries;
        for (const std::string& line : configs) {
            const std::size_t equals = line.find('=');
            if (equals != line.npos) entries.push_back({line.substr(0, equals), line.substr(equals + 1), {}});
        }
        cache->Update(entries);
        Log("ConfigData applied.");
    } else {
        LogWarning("GameCore not found when trying to apply ConfigData!");
    }
    GetObject().DestroyNow();
}

} // namespace kelmor
