#pragma once

#include "config/Configurations.h"
#include "support/PlayerTest.h"

namespace kelmor
{

inline proto::GameThingInfo Items(const char* item, int count)
{
    return {.thing = proto::GameItem, .count = count, .key = item};
}

// A player that owns something of everything.
struct PractisedTest : OnlinePlayerTest
{
    PractisedTest() { Enter(); }
    void Enter() // again: with what the server has got meanwhile
    {
        LogIn("practice");
        Configuration().LoadGameConfig();
    }
};

} // namespace kelmor
