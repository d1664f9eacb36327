#pragma once

#include "proto/player.pb.h"
#include "server/Player.h"

namespace kelmor::practice
{

// A letter from the game. He needn't be there: it waits, and his button shines.
//     Post(player, {.title = "MAIL/WORLD_BOSS", .attachments = rewards});
void Post(Player& player, Mail mail);

} // namespace kelmor::practice
