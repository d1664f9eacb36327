#pragma once

namespace kelmor
{

class Answers;

// What the server tells of its own accord about the player's standing: leagues, alliance, unlocks, gifts.
void RegisterNews(Answers& answers);

} // namespace kelmor
