#pragma once

namespace kelmor
{

class Answers;
class PlayerDataSteps;
class Starts;

// The local player's own share of the server's data and news. The steps have to stay.
void RegisterPlayer(Answers& answers, PlayerDataSteps& steps, Starts& starts);

} // namespace kelmor
