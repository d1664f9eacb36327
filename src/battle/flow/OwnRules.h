#pragma once

#include "proto/battle.pb.h"

namespace kelmor
{

class Army;

// Special rules for winning a battle. Created when all armies are on the field, also in a replay, and destroyed with the
// battle:
//     struct Hunt : OwnRules { Standing Update(float step) override; };
//     const BattleModeFeature hunts{BATTLE_MODE_DUNGEON, {.rules = &RulesOf}};
// Like an army's AI, the rules only post commands; in a replay these are dropped, and the log determines the end. The rules can
// give individual armies an AI of their own.
class OwnRules
{
public:
    struct Standing
    {
        proto::CombatResult result = proto::CombatResult_Unknown; // unknown: the fight goes on
        int score = 0;
        float progress = 0, value = 0; // the battle's bar: its share, and its number; below 0: no number
    };
    virtual ~OwnRules() = default;
    virtual Standing Update(float step) = 0;                // each frame of the fight
    virtual void Retreat() {}                               // the player gives up: armies with an AI of their own flee, too
    virtual bool Counts(const Army&) const { return true; } // whether the army is reported to the server
    virtual float BarStays() const { return 2; }            // seconds that the battle's bar is shown after the end
};

} // namespace kelmor
