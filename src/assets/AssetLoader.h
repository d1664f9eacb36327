#pragma once

// Not used yet: loads an asset for code that isn't in a process. Processes call ResourceMgr directly.

#include "engine/Bundle.h"
#include "engine/Object.h"
#include "engine/Process.h"

#include <functional>
#include <string>

namespace kelmor
{

// Loads one asset from a bundle, for code that isn't in a process. Processes call ResourceMgr directly.
//     AssetLoader::BeginLoad("icons", "sword", "Texture2D", [self = Ref(this)](const AssetPtr& icon) { if (self) ... });
class AssetLoader : public Component
{
    PLAIN_COMPONENT(AssetLoader)
public:
    using LoadCallback = std::function<void(const AssetPtr&)>; // called once; null if there is no such asset
    // Destroying the returned object cancels the load; the callback isn't called then.
    static Ref<Object> BeginLoad(std::string bundle, std::string asset, std::string type, LoadCallback onLoaded);

private:
    void Started() override { LoadProcess(); }
    Process LoadProcess();

    std::string m_bundleName, m_assetName, m_assetType;
    LoadCallback m_onLoaded;
};

} // namespace kelmor
