#pragma once

namespace kelmor
{

struct Game;
class Dialogs;

// The common screens and dialogs, tool-tips, currencies and plain items.
void RegisterUI(Game& game);
void RegisterCommonDialogs(Dialogs& dialogs); // called by RegisterUI

} // namespace kelmor
