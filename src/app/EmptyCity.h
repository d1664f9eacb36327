#pragma once

namespace kelmor
{

struct Game;

// Stands where the city will be: a place to come home to, without anything in it.
void RegisterEmptyCity(Game& game);

} // namespace kelmor
