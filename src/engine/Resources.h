#pragma once

#include "engine/Bundle.h"

#include <map>

// Loads files that are part of the game, by path and kind: texts, templates, settings, sounds.
//     const AssetPtr config = LoadResource("builtin_config");
namespace kelmor
{

AssetPtr LoadResource(std::string_view path, std::string_view kind = kAnyKind);

// Returns the object that Made::From creates from a file. All users share it. It keeps its asset in memory.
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

// Sets the folder of the game's own files. Its subfolder "resources" contains the resources, "streaming" the files that Fetch
// reads for "file://" addresses.
void SetResourceFolder(const std::string& folder);
std::string GameFolder();
std::string StreamingFolder();

} // namespace kelmor
