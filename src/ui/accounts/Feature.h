#pragma once

namespace kelmor
{

struct Game;
void RegisterServerChoice(Game& game);

} // namespace kelmor
