#pragma once

namespace kelmor
{

class Answers;

// Registers handlers for what the server sends unasked about the player: leagues, alliance, unlocked features, gifts.
void RegisterNews(Answers& answers);

} // namespace kelmor
