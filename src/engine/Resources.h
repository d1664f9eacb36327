#pragma once

#include "engine/Bundle.h"

// What comes with the game and is always there, by path and kind: texts, templates, settings, sounds.
//     const AssetPtr config = LoadResource("builtin_config");
namespace kelmor
{

AssetPtr LoadResource(std::string_view path, std::string_view kind = kAnyKind);

// The folder of the game's own files: these resources lie in its "resources", the loose start-up files in "streaming",
// where Fetch reads them through "file://".
void SetResourceFolder(const std::string& folder);
std::string GameFolder();
std::string StreamingFolder();

} // namespace kelmor
