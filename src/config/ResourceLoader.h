#pragma once

#include "config/TextMap.h"
#include "engine/Resources.h"

#include <functional>

namespace kelmor
{

// How assets come out of a bundle by its name: the asset manager says so.
using BundleLoad = AssetPtr (*)(std::string_view bundle, std::string_view name, std::string_view kind);
void SetBundleLoad(BundleLoad load);

// From a bundle, or without its name from what comes with the game. Null and a warning if there is nothing.
AssetPtr LoadNamed(std::string_view bundle, std::string_view path, std::string_view kind = kAnyKind);

// Named assets, or what is made of them, loaded once and kept. What isn't there is tried again.
//     ResourceLoader<AssetPtr> clouds{"city"};
template <class Kept = AssetPtr>
class ResourceLoader
{
public:
    using Wrapper = std::function<Kept(const AssetPtr&)>;
    explicit ResourceLoader(std::string bundle = {}, std::string kind = std::string(kAnyKind))
        : m_bundle(std::move(bundle)), m_kind(std::move(kind))
    {}

    Kept Get(const std::string& path, const Wrapper& wrap = [](const AssetPtr& asset) { return Kept(asset); })
    {
        if (const auto known = m_loadedRes.find(path); known != m_loadedRes.end()) return known->second;
        const AssetPtr asset = LoadNamed(m_bundle, path, m_kind);
        return asset ? m_loadedRes.emplace(path, wrap(asset)).first->second : Kept{};
    }

private:
    std::string m_bundle, m_kind;
    TextMap<Kept> m_loadedRes;
};

} // namespace kelmor
