#pragma once

#include "engine/Engine.h"
#include "net/Send.h"
#include "proto/system.pb.h"

#include <gtest/gtest.h>

namespace kelmor
{

// Sends a request, because the server's own messages to the player arrive with its next answer:
//     server.With("player", [](practice::Player& me) { me.Send<MSG_GAME_DATA_UPDATE_NTY>({...}); });
//     FetchPushes();
inline void FetchPushes()
{
    const Outcome<Answer> answer = Send<proto::MSG_UPDATE_REAL_TIME_REQ>();
    for (const double end = Clock::Real() + 10; !answer.IsDone() && Clock::Real() < end;) Engine::Step(1.0 / 60);
    EXPECT_TRUE(answer.IsDone() && answer.Get());
}

} // namespace kelmor
