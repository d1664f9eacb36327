#pragma once

#include <string>

namespace kelmor
{

struct Battle;

// The sheet "SceneInfo": which music a battle has, by its scene, its mode, or both.
struct SceneInfo
{
    static std::string GetBattleMusic(const Battle& battle);
};

} // namespace kelmor
