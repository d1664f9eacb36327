#include "app/scenes/ToolScenes.h"

#include "core/LevelMgr.h"
#include "engine/Resources.h"

#include <algorithm>
#include <filesystem>

namespace kelmor
{

std::vector<std::string> ToolScenes()
{
    std::vector<std::string> names;
    std::error_code problem;
    for (const auto& file : std::filesystem::directory_iterator(GameFolder() + "/resources/scenes/tools", problem))
        names.push_back(file.path().stem());
    std::ranges::sort(names);
    return names;
}

bool OpenToolScene(const std::string& name)
{
    return LevelMgr::Instance().LoadLevelAsync("tools/" + name, {.showLoadingScreen = false});
}

} // namespace kelmor
