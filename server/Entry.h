#pragma once

#include "server/Player.h"

// What a feature brings up to date before somebody who has just come is told all that he has.
//     const BeforeEntry quests{&Renew};
// What it tells besides comes behind it: see AtEntry.
namespace kelmor::practice
{

struct BeforeEntry
{
    explicit BeforeEntry(void (*prepare)(Player&));
};
void PrepareEntry(Player& player);

} // namespace kelmor::practice
