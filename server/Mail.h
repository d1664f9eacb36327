#pragma once

#include "proto/player.pb.h"
#include "server/Player.h"

namespace kelmor::practice
{

// Sends a letter from the game. The player may be offline.
//     Post(player, {.title = "MAIL/WORLD_BOSS", .attachments = rewards});
void Post(Player& player, Mail mail);

// The same letter, signed by a player. It is still the game's letter: with the player as sender, the client wouldn't translate
// its text.
//     Post(player, SignedBy(*ottoline, {.title = "MAIL/ALLIANCE_CHAIR"}));
Mail SignedBy(const Player& who, Mail mail);
void PostFrom(const std::string& resident, Player& player, Mail mail); // "Mirthe", signed by her

// Letters between players. Simulated players answer after a while.
ErrorCode CheckLetter(std::string_view title, std::string_view text); // NONE: it may be sent
// False if the reader's mailbox has no room for another letter of this writer.
bool WriteTo(Player& reader, const Player& writer, std::string title, std::string text);

} // namespace kelmor::practice
