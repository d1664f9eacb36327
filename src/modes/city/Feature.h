#pragma once

namespace kelmor
{

struct Game;

void RegisterCity(Game& game);

} // namespace kelmor
