#include "assets/Feature.h"

#include "assets/AssetStart.h"
#include "assets/ResourceMgr.h"
#include "core/Starts.h"

namespace kelmor
{

static void BeginAddUpdate()
{
    if (ResourceMgr::Exists()) ResourceMgr::Instance().BeginAddUpdate();
}

void RegisterAssets(Starts& starts)
{
    starts.Add("ResourceMgr", &UpdateAssets);
    starts.Add("ResourceMgr.LoadInfo", &ResourceMgr::LoadInfo);
    starts.Add("ResourceMgr.AddUpdate", &BeginAddUpdate);
}

} // namespace kelmor
