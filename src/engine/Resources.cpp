#include "engine/Resources.h"

#include "engine/Log.h"

#include <filesystem>
#include <mutex>
#include <utility>

namespace kelmor
{
namespace
{
std::mutex s_lock;
std::string s_folder = "data";
std::shared_ptr<const Bundle> s_resources;
bool s_opened = false; // so that a missing folder is logged only once
} // namespace

AssetPtr LoadResource(std::string_view path, std::string_view kind)
{
    std::shared_ptr<const Bundle> resources;
    {
        const std::lock_guard lock(s_lock);
        if (!std::exchange(s_opened, true)) {
            if (std::filesystem::exists(s_folder + "/resources"))
                s_resources = Bundle::Open(s_folder + "/resources");
            else
                LogWarning("no resources come with this game: '{}' has none", s_folder);
        }
        resources = s_resources;
    }
    return resources ? resources->Load(path, kind) : nullptr;
}

void SetResourceFolder(const std::string& folder)
{
    const std::lock_guard lock(s_lock);
    s_folder = folder;
    s_resources.reset();
    s_opened = false;
}

std::string GameFolder()
{
    const std::lock_guard lock(s_lock);
    return s_folder;
}
std::string StreamingFolder() { return GameFolder() + "/streaming"; }

} // namespace kelmor
