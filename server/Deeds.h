#pragma once

#include "core/Happenings.h"
#include "server/Player.h"

// Reports what a player has done, as the server itself has seen it. Quests, seasons and events count these reports and never
// trust a client's own. Visitors and ambushes on the campaign map also react to them.
//     Did(player, {.kind = GAME_EVENT_TYPE_CAMPAIGN, .id = node, .count = score});      in the handler that did it
//     const Counter quests{[](Player& player, const Happening& deed) { ... }};
// Give and Take report changes of items, levels and heroes by themselves.
namespace kelmor::practice
{

void Did(Player& player, const Happening& deed);

inline constexpr const char* kFirstVictory = "first"; // the detail of a campaign victory: the first at this node

struct Counter
{
    explicit Counter(void (*count)(Player&, const Happening&));
};

} // namespace kelmor::practice
