#include "server/BestFights.h"

#include "engine/Find.h"
#include "server/World.h"

#include <algorithm>

namespace kelmor::practice
{

void NoteWon(Player& player, std::string_view place, int tier, int seconds, std::int64_t battleId)
{
    auto& fights = player.World().Change<BestFights>(player.Id()).fights;
    auto known = std::ranges::find(fights, place, &BestFight::place);
    if (known == fights.end()) known = fights.insert(known, {.place = std::string(place)});
    if (tier < known->tier) return;
    const bool isHigher = tier > known->tier;
    known->times = isHigher ? 1 : known->times + 1;
    known->tier = tier;
    if (!isHigher && seconds >= known->time) return;
    known->time = seconds;
    known->battleId = battleId;
}

BestFight BestOf(const Player& player, std::string_view place)
{
    const auto& fights = player.World().Get<BestFights>(player.Id()).fights;
    const auto* known = FindIn(fights, place, &BestFight::place);
    return known ? *known : BestFight{.place = std::string(place)};
}

} // namespace kelmor::practice
