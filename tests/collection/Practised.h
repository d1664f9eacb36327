#pragma once

#include "config/Configurations.h"
#include "support/PlayerTest.h"

namespace kelmor
{

inline proto::GameThingInfo Items(const char* item, int count)
{
    return {.thing = proto::GameItem, .count = count, .key = item};
}

// Somebody who owns some of everything.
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
