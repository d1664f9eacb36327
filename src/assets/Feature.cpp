#include "assets/Feature.h"

#include "assets/AssetStart.h"
#include "assets/ResourceMgr.h"
#include "assets/characters/CharacterDef.h"
#include "assets/effects/FXMgr.h"
#include "core/Starts.h"

namespace kelmor
{

// Returns whether a download has started.
static Outcome<bool> BeginAddUpdate() { return ResourceMgr::Exists() && ResourceMgr::Instance().BeginAddUpdate(); }

void RegisterAssets(Starts& starts)
{
    FXMgr::Install();
    starts.Add("ResourceMgr", &UpdateAssets);
    starts.Add("ResourceMgr.LoadInfo", &ResourceMgr::LoadInfo);
    starts.Add("ResourceMgr.AddUpdate", &BeginAddUpdate);
    starts.Add("CharacterDef", &CharacterDef::Init);
}

} // namespace kelmor
