#pragma once

#include <filesystem>
#include <functional>
#include <string>

// The pictures of `./play --gallery` besides the screens. Each function returns false if something can't be shown.
namespace kelmor
{

// Draws everything, or only the set, screen or dialog named by `only`. `enter` logs in the account "practice" and enters the
// city; without it, only pictures that need no player are drawn.
bool DrawPictures(const std::filesystem::path& folder, const std::string& only, const std::function<void()>& enter);

// ---- without a player

// All fighters, each marching, attacking and casting, for both sides.
bool DrawCast(const std::filesystem::path& folder);
// All effects, each at two moments.
bool DrawEffects(const std::filesystem::path& folder);
// Two armies of each side before, during and after their clash.
bool DrawClash(const std::filesystem::path& folder);
// All battlefields of the campaign.
bool DrawFields(const std::filesystem::path& folder);
// The same battle with each camera path.
bool DrawCamera(const std::filesystem::path& folder);
// Portraits of all army leaders, named as in the sheets. Those used by the game are in data/resources/pictures. To
// update them:
//     KELMOR_PORTRAITS=data/resources/pictures ./bench characters
bool DrawPortraits(const std::filesystem::path& folder);

// ---- with a player

// All kinds of viewers, a team, and the abilities of all heroes, in two pictures.
bool DrawViewers(const std::filesystem::path& folder);
// The player's city at different hours, in rain, with ships, at a festival and in winter.
bool DrawCity(const std::filesystem::path& folder);
// The campaign map: the world, a chapter in each difficulty, and a node's set-up.
bool DrawMap(const std::filesystem::path& folder);
// A battle of twelve armies, at the same moment in all shapes. The player stays in the battle.
bool DrawBattle(const std::filesystem::path& folder);
// All developer scenes after a few seconds.
bool DrawScenes(const std::filesystem::path& folder);
// Screens that need a battlefield or a choice first, such as placing armies or an empty team. Only in the current shape of the
// screen.
bool DrawOnField(const std::filesystem::path& folder, const std::string& only);
bool IsDrawnOnField(const std::string& screen);

} // namespace kelmor
