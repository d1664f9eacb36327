#pragma once

#include "proto/battle.pb.h"

#include <vector>

namespace kelmor
{

class Army;

// When a battle is over, and how it went: by the rule of its mode.
class BattleMgr
{
public:
    static void Begin();
    static void Update(bool isTimeOut);
    static void SetRetreat(); // also of a battle that has just been won
    static bool IsComplete();
    static proto::CombatResult Result();
    static int Score();      // 90 without losses, 70 with one fallen hero, 40 with more; or by the battle's own rules
    static float Progress(); // by those
    static void Watch();     // of a replay: its bar moves, nothing ends

    static std::vector<Army*> needShowHeroes(); // living bosses whose bars are shown on the screen
};

} // namespace kelmor
