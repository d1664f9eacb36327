#pragma once

#include <filesystem>
#include <functional>
#include <string>

// What `./play --gallery` draws besides the screens. Each is false if somebody or something in it can't be shown.
namespace kelmor
{

// All there is, or one set, screen or dialog by its name. `enter` leads the player who owns something of everything into his
// city; without it there is nobody, but the screens are there all the same.
bool DrawPictures(const std::filesystem::path& folder, const std::string& only, const std::function<void()>& enter);

// ---- without a player

// Everybody who fights, each marching, striking and casting for either side: the heroes, the foes, the giants, the soldiers.
bool DrawCast(const std::filesystem::path& folder);
// Every effect, in two moments of its life, side by side.
bool DrawEffects(const std::filesystem::path& folder);
// Two armies of each side before, in and after their clash.
bool DrawClash(const std::filesystem::path& folder);
// Each battlefield of the campaign, as the fight shows it.
bool DrawFields(const std::filesystem::path& folder);
// The same battle as each way of the camera shows it.
bool DrawCamera(const std::filesystem::path& folder);
// The faces of all who lead an army, named as the sheets call them. The game's own lie in data/resources/pictures:
//     KELMOR_PORTRAITS=data/resources/pictures ./bench characters
bool DrawPortraits(const std::filesystem::path& folder);

// ---- with one who is logged in

// Each kind of viewer with somebody on it, a team in a group, and what every hero's ability does: two pictures.
bool DrawViewers(const std::filesystem::path& folder);
// His city at its hours, in rain, with ships, at a feast and in winter.
bool DrawCity(const std::filesystem::path& folder);
// The campaign's map as he finds it: the world, a chapter in each difficulty, a node's set-up.
bool DrawMap(const std::filesystem::path& folder);
// A battle at its height, twelve armies strong: in both shapes the same moment. He stays there.
bool DrawBattle(const std::filesystem::path& folder);
// Each of the developers' scenes, after a few seconds of its life.
bool DrawScenes(const std::filesystem::path& folder);
// What needs a battlefield, or somebody's choice, before there is something to see: armies that are being placed, and teams
// without anybody. In the shape that the screen has now.
bool DrawOnField(const std::filesystem::path& folder, const std::string& only);
bool IsDrawnOnField(const std::string& screen);

} // namespace kelmor
