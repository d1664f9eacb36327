#include "app/scenes/ScenePictures.h"

#include "core/LevelMgr.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Screen.h"
#include "ui/GameUI.h"

#include <algorithm>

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

bool DrawScenes(const std::filesystem::path& folder)
{
    constexpr double kLongest = 20, kLives = 4; // seconds
    const auto run = [](double seconds, const auto& isOver) {
        for (const double end = Clock::Real() + seconds; Clock::Real() < end && !isOver();) Engine::Step(1.0 / 60);
        return isOver();
    };
    std::filesystem::create_directories(folder);
    Device::Facts().screenWidth = 1920;
    Device::Facts().screenHeight = 1080;
    bool areAllThere = true;
    for (const std::string& name : ToolScenes()) {
        const bool isShown =
            OpenToolScene(name) && run(kLongest, [] {
                return LevelMgr::Instance().IsFinished() && GameUI::CurrentScreen() == "Empty" && GameUI::IsIdle();
            });
        run(kLives, [] { return false; });
        if (!isShown) LogError("the scene '{}' doesn't show", name);
        areAllThere &= isShown && Screen::Save(folder / (name + ".png"));
    }
    return areAllThere;
}

} // namespace kelmor
