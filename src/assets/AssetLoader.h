#pragma once

#include "engine/Bundle.h"
#include "engine/Object.h"
#include "engine/Process.h"

#include <functional>
#include <string>

namespace kelmor
{

// One asset out of one bundle, for whoever has no process to wait in. A process calls ResourceMgr itself.
//     AssetLoader::BeginLoad("icons", "sword", "Texture2D", [self = Ref(this)](const AssetPtr& icon) { if (self) ... });
class AssetLoader : public Component
{
    PLAIN_COMPONENT(AssetLoader)
public:
    using LoadCallback = std::function<void(const AssetPtr&)>; // called once; null: there is none
    // Destroying the object ends the load without a call.
    static Ref<Object> BeginLoad(std::string bundle, std::string asset, std::string type, LoadCallback onLoaded);

private:
    void Started() override { LoadProcess(); }
    Process LoadProcess();

    std::string m_bundleName, m_assetName, m_assetType;
    LoadCallback m_onLoaded;
};

} // namespace kelmor
