#pragma once

namespace kelmor
{

struct Game;

void RegisterPlayer(Game& game);

} // namespace kelmor
