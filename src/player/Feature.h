#pragma once

namespace kelmor
{

class Answers;
class PlayerDataSteps;
class Starts;

// Registers the player's start-up steps, data and message handlers. `steps` must stay valid while the program runs.
void RegisterPlayer(Answers& answers, PlayerDataSteps& steps, Starts& starts);

} // namespace kelmor
