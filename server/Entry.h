#pragma once

#include "proto/player.pb.h"
#include "server/Player.h"

// What a feature does when a player logs in. Further messages are sent afterwards: see AtEntry. Both happen again if the player
// is online at midnight of the player's own time zone.
namespace kelmor::practice
{

// Updates the player's data before it is sent.
//     const BeforeEntry quests{&Renew};
struct BeforeEntry
{
    explicit BeforeEntry(void (*prepare)(Player&));
};
void PrepareEntry(Player& player);

// Adds data that depends on the day and isn't stored in the account.
//     const InPlayerData feast{[](Player& player, MsgPlayerDataRsp& data) { data.holidayAbility = "FeastSpirit"; }};
struct InPlayerData
{
    explicit InPlayerData(void (*add)(Player&, MsgPlayerDataRsp&));
};

} // namespace kelmor::practice
