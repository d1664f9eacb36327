#pragma once

#include "proto/player.pb.h"
#include "server/Player.h"

namespace kelmor::practice
{

// A letter from the game. He needn't be there: it waits, and his button shines.
//     Post(player, {.title = "MAIL/WORLD_BOSS", .attachments = rewards});
void Post(Player& player, Mail mail);

// In the game's own words, but somebody has signed it. Under his number it would be a player's letter, whose words nobody
// translates:
//     Post(player, SignedBy(*ottoline, {.title = "MAIL/ALLIANCE_CHAIR"}));
Mail SignedBy(const Player& who, Mail mail);
void PostFrom(const std::string& resident, Player& player, Mail mail); // "Mirthe", signed by her

// From one to another. Whoever isn't played answers after a while.
ErrorCode CheckLetter(std::string_view title, std::string_view text); // NONE: it may be sent
void WriteTo(Player& reader, const Player& writer, std::string title, std::string text);

} // namespace kelmor::practice
