#pragma once

namespace kelmor
{

struct Game;

// The common screens and dialogs, tool-tips, currencies and plain items.
void RegisterUI(Game& game);

} // namespace kelmor
