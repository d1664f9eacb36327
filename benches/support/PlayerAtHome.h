#pragma once

namespace kelmor
{

class Player;

// The whole game with its sheets and texts, and a player who is logged in; no server, no picture.
Player& PlayerAtHome();

} // namespace kelmor
