#pragma once

#include "proto/player.pb.h"
#include "server/Player.h"

namespace kelmor::practice
{

// What a feature adds when somebody is told everything: what belongs to the day, not to the player.
//     const InPlayerData feast{[](Player& player, MsgPlayerDataRsp& data) { data.holidayAbility = "FeastSpirit"; }};
struct InPlayerData
{
    explicit InPlayerData(void (*add)(Player&, MsgPlayerDataRsp&));
};

} // namespace kelmor::practice
