#pragma once

#include "config/TextMap.h"
#include "engine/Resources.h"

#include <functional>

namespace kelmor
{

// Loads an asset from a bundle. Set by the asset manager.
using BundleLoad = AssetPtr (*)(std::string_view bundle, std::string_view name, std::string_view kind);
void SetBundleLoad(BundleLoad load);

// Loads an asset from a bundle or, if `bundle` is empty, from the files that ship with the game. Null and a warning if it
// doesn't exist.
AssetPtr LoadNamed(std::string_view bundle, std::string_view path, std::string_view kind = kAnyKind);

// Loads assets by name and keeps them, or what is made from them. Missing assets are looked up again at the next call.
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
