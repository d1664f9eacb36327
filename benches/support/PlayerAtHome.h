#pragma once

namespace kelmor
{

class Player;
class UIRoot;

// The whole game with its sheets and texts and a logged-in player, but without a server and without drawing.
Player& PlayerAtHome();
UIRoot& ScreenAtHome(); // for screens, and for displays above the world

} // namespace kelmor
