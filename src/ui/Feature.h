#pragma once

namespace kelmor
{

class Dialogs;
class Screens;
class Things;

// The common screens and dialogs, tool-tips, currencies and plain items.
void RegisterUI(Screens& screens, Dialogs& dialogs, Things& things);

} // namespace kelmor
