#pragma once

namespace kelmor
{

class Answers;

// What happens to the player without their doing, or comes along with another answer: leagues, gifts, alliances.
void RegisterPlayerNews(Answers& answers);

} // namespace kelmor
