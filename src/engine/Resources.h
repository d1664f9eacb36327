#pragma once

#include "engine/Bundle.h"

#include <map>

// What comes with the game and is always there, by path and kind: texts, templates, settings, sounds.
//     const AssetPtr config = LoadResource("builtin_config");
namespace kelmor
{

AssetPtr LoadResource(std::string_view path, std::string_view kind = kAnyKind);

// What Made::From reads out of one, which everybody who holds it shares. It keeps its asset.
template <class Made>
std::shared_ptr<const Made> ReadResource(std::string_view path, std::string_view kind)
{
    static std::map<std::string, std::weak_ptr<const Made>, std::less<>> s_read;
    const AssetPtr asset = LoadResource(path, kind);
    if (!asset) return nullptr;
    auto& known = s_read[std::string(path)];
    std::shared_ptr<const Made> made = known.lock();
    if (!made || made->asset != asset) known = made = Made::From(asset);
    return made;
}

// The folder of the game's own files: these resources lie in its "resources", the loose start-up files in "streaming",
// where Fetch reads them through "file://".
void SetResourceFolder(const std::string& folder);
std::string GameFolder();
std::string StreamingFolder();

} // namespace kelmor
