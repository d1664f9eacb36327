#pragma once

#include <array>
#include <filesystem>
#include <functional>
#include <string>

// Helpers for saving pictures of the game.
//     SetScreen(1280, 720);
//     if (!ReachScreen("Campaign")) return false;
//     Run(6);
//     return SaveShot(folder, "Campaign");
namespace kelmor
{

void Run(double seconds);
bool RunUntil(const std::function<bool()>& isSo, double atMost); // seconds
bool ReachScreen(const std::string& name);                       // also waits for the world around it

struct ScreenShape
{
    int width, height;
    std::string Name() const { return std::to_string(width) + "x" + std::to_string(height); }
};
inline constexpr std::array kShapes{ScreenShape{1920, 1080}, ScreenShape{2400, 1080}, ScreenShape{2048, 1536}};

void SetScreen(int width, int height);
bool SaveShot(const std::filesystem::path& folder, const std::string& name);
int CountShots(); // since the program's start
// From now on, no pictures are saved. Instead the function is called with each picture's name, only in the shape of a phone.
void ReplaceShots(std::function<void(const std::string& name)> take);
// In the shapes of a phone, a wide phone and a tablet: "1920x1080/Campaign.png".
bool InAllShapes(const std::filesystem::path& folder, const std::function<bool(const std::filesystem::path& shape)>& draw);
bool SaveInAllShapes(const std::filesystem::path& folder, const std::string& name, double settles = 0.05); // seconds

} // namespace kelmor
