#pragma once

#include "config/TextMap.h"
#include "engine/Log.h"
#include "engine/Object.h"

#include <deque>
#include <functional>
#include <list>
#include <stdexcept>

// Caches that keep loaded objects in memory and drop the least recently used ones first.
namespace kelmor
{

struct CacheLimits
{
    int size = 64; // maximum number of keys; 0: no limit
    int least = 1; // Shrink keeps at least this many
    float shrinkFactor = 0.5f;
    int reportInterval = 100; // number of lookups between two reports in the log
};

// What both caches have in common: the keys, the order in which they were used, and the limit.
class RecentKeys
{
public:
    RecentKeys(const RecentKeys&) = delete;
    RecentKeys& operator=(const RecentKeys&) = delete;

    float HitRatio() const;
    int Size() const { return m_limits.size; }
    void SetSize(int size); // a smaller size takes effect at once
    bool Shrink();          // call this when memory runs low; false if the cache can't shrink further
    void Restore();         // drops keys until the limit is met

    bool Remove(std::string_view key);
    void RemoveAllContains(std::string_view partialName);
    void Clear();

protected:
    RecentKeys(std::string label, CacheLimits limits);
    ~RecentKeys() = default;

    virtual void Drop(const std::string& key) = 0; // releases the key's value
    virtual bool Discard();                        // drops one key; false if none may be dropped
    virtual bool MayDiscard() const { return true; }
    virtual std::string Report() const = 0;

    bool Knows(std::string_view key) const { return m_places.contains(key); }
    bool Count(std::string_view key); // counts a lookup; true if the key exists
    void Touch(std::string_view key); // marks the key as most recently used; adds it if needed
    bool IsFull() const { return m_limits.size > 0 && m_accessList.size() > static_cast<std::size_t>(m_limits.size); }

    std::list<std::string> m_accessList; // least recently used first
    int m_hitCount = 0;

private:
    std::string m_label;
    CacheLimits m_limits;
    TextMap<std::list<std::string>::iterator> m_places;
    int m_accessCount = 0;
};

// Caches one object for each key: an asset, a level, a texture. Failed loads are not cached, so the next lookup tries again.
//     ObjectCache<AssetPtr> textures{"UITexture", {.size = 32}};
//     AssetPtr icon = textures.Get(name, [&](const std::string& key) { return Load(key); });
template <class Handle>
class ObjectCache final : public RecentKeys
{
public:
    struct CacheEntry
    {
        Handle obj{};
        bool isPlaceholder = false;
        std::string bundle;
    };
    using Unload = std::function<void(const std::string& key, const Handle& object)>;
    using MayGo = std::function<bool(const std::string& key, const Handle& object)>;

    // By default, dropping a scene object destroys it; any other object is just released.
    explicit ObjectCache(const std::string& name, CacheLimits limits = {}, Unload unload = {}, MayGo discardChecker = {})
        : RecentKeys("Cache_" + name, limits), m_unload(std::move(unload)), m_discardChecker(std::move(discardChecker))
    {}
    ~ObjectCache() = default;

    bool Locked() const { return m_locked; }
    void SetLocked(bool locked) // nothing is dropped while the cache is locked
    {
        if (std::exchange(m_locked, locked) && !locked) Restore();
    }

    bool Has(std::string_view key) const { return m_entries.contains(key); } // doesn't count as a use
    const CacheEntry* TryGet(std::string_view key)
    {
        if (key.empty() || !Count(key)) return nullptr;
        const auto found = m_entries.find(key);
        if (!found->second.obj) { // destroyed elsewhere
            Remove(key);
            return nullptr;
        }
        Touch(key);
        ++m_hitCount;
        return &found->second;
    }
    template <class Load>
    Handle Get(const std::string& key, const Load& load)
    {
        if (const CacheEntry* entry = TryGet(key)) return entry->obj;
        if (key.empty()) return {};
        Handle object = load(key);
        Add(key, {object});
        return object;
    }
    // For loaders that also return the bundle and whether the object is a placeholder.
    template <class Load>
    CacheEntry GetEntry(const std::string& key, const Load& load)
    {
        if (const CacheEntry* entry = TryGet(key)) return *entry;
        if (key.empty()) return {};
        CacheEntry entry = load(key);
        Add(key, entry);
        return entry;
    }
    void Add(const std::string& key, CacheEntry entry)
    {
        if (!entry.obj) return;
        if (Has(key)) throw std::logic_error(key + " is in the cache already");
        Touch(key);
        m_entries.emplace(key, std::move(entry));
        if (!m_locked && IsFull()) Discard();
    }

private:
    void Drop(const std::string& key) override
    {
        const auto node = m_entries.extract(key);
        if (node.empty() || !node.mapped().obj) return;
        if (!m_unload) {
            if constexpr (requires { node.mapped().obj->Destroy(); }) node.mapped().obj->Destroy();
            return;
        }
        try {
            m_unload(key, node.mapped().obj);
        } catch (...) {
            LogFailure("unloading " + key);
        }
    }
    bool Discard() override
    {
        if (!m_discardChecker) return RecentKeys::Discard();
        // Skip the most recent key unless it is the only one: it has just been added.
        for (auto key = m_accessList.begin(); key != m_accessList.end(); ++key) {
            if (std::next(key) == m_accessList.end() && m_accessList.size() > 1) break;
            if (m_discardChecker(*key, m_entries.find(*key)->second.obj)) return Remove(std::string(*key));
        }
        return false;
    }
    bool MayDiscard() const override { return !m_locked; }
    std::string Report() const override { return fmt::format("Count={}", m_entries.size()); }

    Unload m_unload;
    MayGo m_discardChecker;
    TextMap<CacheEntry> m_entries;
    bool m_locked = false;
};

// Caches idle instances for each key, such as character models that are not shown at the moment.
class GameObjectCache final : public RecentKeys
{
public:
    using Unload = std::function<void(const std::string& key, Object& object)>;
    using Load = std::function<Ref<Object>(const std::string& key)>;
    static constexpr int INSTANCE_MAX_DEFAULT = 64;

    explicit GameObjectCache(const std::string& name, CacheLimits limits = {}, int instanceMax = INSTANCE_MAX_DEFAULT,
                             Unload unload = {});

    bool Has(std::string_view key) const;
    Ref<Object> Get(const std::string& key, const Load& load = {}); // the instance idle longest, or a new one
    // Stores an instance for later use. False if there are already `instanceMax` of them (0: no limit); the caller then still
    // owns it.
    bool Return(const std::string& key, Object& instance);

private:
    void Drop(const std::string& key) override;
    std::string Report() const override;
    int m_instanceMax;
    Unload m_unload;
    TextMap<std::deque<Ref<Object>>> m_idle;
};

} // namespace kelmor
