#include "app/gallery/Pictures.h"

#include "app/gallery/Shots.h"
#include "app/scenes/ToolScenes.h"

namespace kelmor
{

bool DrawScenes(const std::filesystem::path& folder)
{
    SetScreen(1920, 1080);
    bool areAllThere = true;
    for (const std::string& name : ToolScenes()) {
        const bool isShown = OpenToolScene(name) && ReachScreen("Empty");
        Run(4);
        areAllThere &= isShown && SaveShot(folder, name);
    }
    return areAllThere;
}

} // namespace kelmor
