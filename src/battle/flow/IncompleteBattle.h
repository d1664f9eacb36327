#pragma once

#include <cstdint>
#include <optional>

namespace kelmor
{

// A battle whose result was never sent, for example because the game was killed. It is stored on the device and sent with the
// next request for the player's data.
struct IncompleteCombat
{
    std::int64_t battleId = 0;
    int aliveHero = 0, oppoAliveHero = 0; // armies that still stood
};
void RefreshIncompleteBattle();              // stores the running battle: at its beginning and after each fallen army
void ClearIncompleteBattle(std::int64_t id); // the server has answered
std::optional<IncompleteCombat> GetIncompleteBattle();

} // namespace kelmor
