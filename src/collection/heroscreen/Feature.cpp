#include "collection/heroscreen/GameScreenHero.h"
#include "core/Game.h"
#include "core/Nodes.h"

namespace kelmor
{

const Feature heroScreen = [](Game& game) {
    game.screens.Add<GameScreenHero>("Hero", {.prefab = "Game/screen_hero", .indoors = true});
    game.nodes.Add(ContextNodeType::HeroTempleSelect, {.passby = &HeroSnapshot::Enter});
};

} // namespace kelmor
