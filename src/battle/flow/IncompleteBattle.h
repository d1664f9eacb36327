#pragma once

#include <cstdint>
#include <optional>

namespace kelmor
{

// A battle whose result the server has never heard, as when the game was killed. The device keeps it; the next question for
// the player's data tells the server.
struct IncompleteCombat
{
    std::int64_t battleId = 0;
    int aliveHero = 0, oppoAliveHero = 0; // armies that still stood
};
void RefreshIncompleteBattle();              // from the running battle: at its beginning, and whenever somebody has fallen
void ClearIncompleteBattle(std::int64_t id); // the server has answered
std::optional<IncompleteCombat> GetIncompleteBattle();

} // namespace kelmor
