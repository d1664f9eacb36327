#include "assets/AssetLoader.h"

#include "assets/ResourceMgr.h"
#include "engine/Guard.h"

namespace kelmor
{

Ref<Object> AssetLoader::BeginLoad(std::string bundle, std::string asset, std::string type, LoadCallback onLoaded)
{
    Object& object = Object::Make(fmt::format("Load [{}[ from [{}]", asset, bundle));
    object.KeepOverScenes();
    auto& loader = object.Add<AssetLoader>();
    loader.m_bundleName = std::move(bundle);
    loader.m_assetName = std::move(asset);
    loader.m_assetType = std::move(type);
    loader.m_onLoaded = std::move(onLoaded);
    return object;
}

Process AssetLoader::LoadProcess()
{
    const Guard done = [this] { GetObject().Destroy(); };
    const bool isHeld = co_await ResourceMgr::LoadAssetBundle(m_bundleName, "AssetLoader");
    const AssetPtr asset = ResourceMgr::Load(m_bundleName, m_assetName, m_assetType);
    if (isHeld) ResourceMgr::UnloadAssetBundle(m_bundleName, "AssetLoader");
    if (m_onLoaded) m_onLoaded(asset);
}

} // namespace kelmor
