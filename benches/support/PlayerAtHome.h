#pragma once

namespace kelmor
{

class Player;
class UIRoot;

// The whole game with its sheets and texts, and a player who is logged in; no server, no picture.
Player& PlayerAtHome();
UIRoot& ScreenAtHome(); // for its screens, and for what stands over the world

} // namespace kelmor
