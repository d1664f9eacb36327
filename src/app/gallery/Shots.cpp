#include "app/gallery/Shots.h"

#include "core/LevelMgr.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Screen.h"
#include "ui/GameUI.h"

namespace kelmor
{

static std::function<void(const std::string&)> s_take; // empty: pictures are saved
static int s_count = 0;

bool RunUntil(const std::function<bool()>& isSo, double atMost)
{
    for (const double end = Clock::Real() + atMost - 1e-6; !isSo() && Clock::Real() < end;) Engine::Step(1.0 / 60);
    return isSo();
}

void Run(double seconds)
{
    RunUntil([] { return false; }, seconds);
}

bool ReachScreen(const std::string& name)
{
    constexpr double kPatience = 60;
    const bool isThere = RunUntil(
        [&] { return GameUI::CurrentScreen() == name && GameUI::IsIdle() && LevelMgr::Instance().IsFinished(); }, kPatience);
    if (!isThere) LogError("'{}' doesn't show", name);
    return isThere;
}

void SetScreen(int width, int height)
{
    Device::Facts().screenWidth = width;
    Device::Facts().screenHeight = height;
}

bool SaveShot(const std::filesystem::path& folder, const std::string& name)
{
    ++s_count;
    if (s_take) return s_take(name), true;
    std::error_code problem;
    std::filesystem::create_directories(folder, problem);
    if (Screen::Save(folder / (name + ".png"))) return true;
    LogError("the picture of '{}' can't be written", name);
    return false;
}

int CountShots() { return s_count; }

void ReplaceShots(std::function<void(const std::string& name)> take) { s_take = std::move(take); }

bool InAllShapes(const std::filesystem::path& folder, const std::function<bool(const std::filesystem::path& shape)>& draw)
{
    bool areAllThere = true;
    for (const ScreenShape& shape : kShapes) {
        SetScreen(shape.width, shape.height);
        areAllThere &= draw(folder / shape.Name());
        if (s_take) break;
    }
    return areAllThere;
}

bool SaveInAllShapes(const std::filesystem::path& folder, const std::string& name, double settles)
{
    return InAllShapes(folder, [&](const std::filesystem::path& shape) {
        Run(settles);
        return SaveShot(shape, name);
    });
}

} // namespace kelmor
