#pragma once

#include "core/Happenings.h"
#include "server/Player.h"

// What a player has done, as the server has seen it itself. Quests, seasons and events count and pay by it, never by what a
// client claims; and whatever a victory may bring about on the road listens here, too.
//     Did(player, {.kind = GAME_EVENT_TYPE_CAMPAIGN, .id = node, .count = score});      in the handler that did it
//     const Counter quests{[](Player& player, const Happening& deed) { ... }};
// Items, levels and heroes tell of themselves: Give and Take do it.
namespace kelmor::practice
{

void Did(Player& player, const Happening& deed);

inline constexpr const char* kFirstVictory = "first"; // the detail of a campaign's deed: never won there before

struct Counter
{
    explicit Counter(void (*count)(Player&, const Happening&));
};

} // namespace kelmor::practice
