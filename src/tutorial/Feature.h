#pragma once

namespace kelmor
{

struct Game;
void RegisterTutorial(Game& game);

} // namespace kelmor
