#pragma once

#include "proto/battle.pb.h"

#include <vector>

namespace kelmor
{

class Army;

// Decides by the mode's rule when a battle is over, and whether it was won.
class BattleMgr
{
public:
    static void Begin();
    static void Update(bool isTimeOut);
    static void SetRetreat(); // also of a battle that has just been won
    static bool IsComplete();
    static proto::CombatResult Result();
    static int Score();      // 90 without losses, 70 with one fallen hero, 40 with more; or by the battle's own rules
    static float Progress(); // by the battle's own rules
    static void Watch();     // for replays: only updates the progress bar

    static std::vector<Army*> needShowHeroes(); // living bosses whose bars are shown on the screen
};

} // namespace kelmor
