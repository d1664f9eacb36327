#pragma once

#include "proto/player.pb.h"

#include <string>

namespace kelmor
{

// The data of somebody who has played for years: 450 KB on the wire.
proto::MsgPlayerDataRsp MakeBigPlayer();

int Below(int end); // random, but the same in each run
std::string Serial(int i);

} // namespace kelmor
