#include "config/ObjectCache.h"

#include "engine/Numbers.h"

#include <algorithm>

namespace kelmor
{

RecentKeys::RecentKeys(std::string label, CacheLimits limits) : m_label(std::move(label)), m_limits(limits)
{
    if (m_limits.reportInterval < 1) m_limits.reportInterval = CacheLimits().reportInterval;
}

float RecentKeys::HitRatio() const
{
    return m_accessCount == 0 ? 0 : static_cast<float>(m_hitCount) / static_cast<float>(m_accessCount);
}

void RecentKeys::SetSize(int size)
{
    if (size == m_limits.size) return;
    Log("{} size modified from {} to {}", m_label, m_limits.size, size);
    const bool isSmaller = size < m_limits.size || m_limits.size < 1;
    m_limits.size = size;
    if (isSmaller) Restore();
}

bool RecentKeys::Shrink()
{
    const int before = m_limits.size;
    if (before < 1) return false;
    SetSize(std::max(m_limits.least, Truncate<int>(m_limits.shrinkFactor * static_cast<float>(before))));
    return m_limits.size < before;
}

void RecentKeys::Restore()
{
    while (MayDiscard() && IsFull() && Discard()) {
    }
}

bool RecentKeys::Discard() { return !m_accessList.empty() && Remove(std::string(m_accessList.front())); }

bool RecentKeys::Remove(std::string_view key)
{
    const auto place = m_places.find(key);
    if (place == m_places.end()) return false;
    const std::string gone = *place->second;
    m_accessList.erase(place->second);
    m_places.erase(place);
    Drop(gone);
    return true;
}

void RecentKeys::RemoveAllContains(std::string_view partialName)
{
    std::vector<std::string> keys;
    for (const std::string& key : m_accessList)
        if (key.find(partialName) != key.npos) keys.push_back(key);
    for (const std::string& key : keys) Remove(key);
}

void RecentKeys::Clear() { RemoveAllContains({}); }

bool RecentKeys::Count(std::string_view key)
{
    if (++m_accessCount % m_limits.reportInterval == 0) Log("{} HitRatio={} {}", m_label, HitRatio(), Report());
    return Knows(key);
}

void RecentKeys::Touch(std::string_view key)
{
    const auto place = m_places.find(key);
    if (place == m_places.end())
        m_places.emplace(key, m_accessList.emplace(m_accessList.end(), key));
    else
        m_accessList.splice(m_accessList.end(), m_accessList, place->second);
}

GameObjectCache::GameObjectCache(const std::string& name, CacheLimits limits, int instanceMax, Unload unload)
    : RecentKeys("GOCache_" + name, limits), m_instanceMax(instanceMax), m_unload(std::move(unload))
{}

bool GameObjectCache::Has(std::string_view key) const
{
    const auto idle = m_idle.find(key);
    return idle != m_idle.end() && std::ranges::any_of(idle->second, [](const Ref<Object>& object) { return bool(object); });
}

Ref<Object> GameObjectCache::Get(const std::string& key, const Load& load)
{
    if (key.empty()) return {};
    if (Count(key)) {
        Touch(key);
        for (auto& idle = m_idle[key]; !idle.empty();) {
            const Ref<Object> object = idle.front();
            idle.pop_front();
            if (!object) continue; // destroyed elsewhere
            ++m_hitCount;
            return object;
        }
    }
    return load ? load(key) : Ref<Object>();
}

bool GameObjectCache::Return(const std::string& key, Object& instance)
{
    if (!Knows(key)) Touch(key);
    auto& idle = m_idle[key];
    const bool isTaken = m_instanceMax < 1 || idle.size() < static_cast<std::size_t>(m_instanceMax);
    if (isTaken) idle.emplace_back(instance);
    if (IsFull()) Discard();
    return isTaken;
}

void GameObjectCache::Drop(const std::string& key)
{
    const auto node = m_idle.extract(key);
    if (node.empty()) return;
    for (const Ref<Object>& object : node.mapped()) {
        if (!object) continue;
        try {
            if (m_unload)
                m_unload(key, *object);
            else
                object->Destroy();
        } catch (...) {
            LogFailure("unloading " + key);
        }
    }
}

std::string GameObjectCache::Report() const
{
    std::size_t total = 0, most = 0;
    for (const auto& [key, idle] : m_idle) {
        total += idle.size();
        most = std::max(most, idle.size());
    }
    const int average = total == 0 ? 0 : Round<int>(static_cast<double>(total) / static_cast<double>(m_idle.size()));
    return fmt::format("Count={} AvgInstCount={} MaxInstCount={}", m_idle.size(), average, most);
}

} // namespace kelmor
