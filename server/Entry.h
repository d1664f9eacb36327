#pragma once

#include "proto/player.pb.h"
#include "server/Player.h"

// What a feature has to do with somebody who has just come. What it tells besides comes behind it: see AtEntry. For who plays
// over his own midnight both come again then.
namespace kelmor::practice
{

// Brings up to date what he has, before he is told.
//     const BeforeEntry quests{&Renew};
struct BeforeEntry
{
    explicit BeforeEntry(void (*prepare)(Player&));
};
void PrepareEntry(Player& player);

// Adds what belongs to the day, not to him.
//     const InPlayerData feast{[](Player& player, MsgPlayerDataRsp& data) { data.holidayAbility = "FeastSpirit"; }};
struct InPlayerData
{
    explicit InPlayerData(void (*add)(Player&, MsgPlayerDataRsp&));
};

} // namespace kelmor::practice
