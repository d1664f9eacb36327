#pragma once

#include "proto/battle.pb.h"

namespace kelmor
{

class Army;

// A battle that is won in a way of its own. Made when everybody stands, also in a replay, and gone with its battle:
//     struct Hunt : OwnRules { Standing Update(float step) override; };
//     const BattleModeFeature hunts{BATTLE_MODE_DUNGEON, {.rules = &RulesOf}};
// Like a mind it only posts; in a replay that is dropped, and the log says when it is over. Whoever of its armies shall act in
// a way of its own gets a mind from it.
class OwnRules
{
public:
    struct Standing
    {
        proto::CombatResult result = proto::CombatResult_Unknown; // it goes on
        int score = 0;
        float progress = 0, value = 0; // of the battle's bar: the part, and the number on it; below 0: none
    };
    virtual ~OwnRules() = default;
    virtual Standing Update(float step) = 0;                // each frame of the fight
    virtual void Retreat() {}                               // the player gives up: whoever has a mind of his own runs, too
    virtual bool Counts(const Army&) const { return true; } // the server hears of it
};

} // namespace kelmor
