#pragma once

#include "proto/shared.pb.h"

namespace kelmor
{

enum class EndRule
{
    Campaign,  // one side has fallen, or time is up
    DeadCount, // who lost fewer
    Boss,      // damage counts
    Realm,     // its own rules
    Never
};

// What differs between the kinds of battles. Wherever "which mode is it?" is asked, a column answers.
//     if (Battle::Current().mode->end == EndRule::Boss) ...
struct BattleModeRow
{
    proto::BattleMode mode;
    EndRule end = EndRule::Campaign;
    float endDelay = 2.5f;   // seconds from the end to the report
    const char* timer = "";  // the setting that limits its time
    const char* report = ""; // the screen
    bool isPve = false, isBoss = false;
};
const BattleModeRow& ModeOf(proto::BattleMode mode); // an unknown one: the campaign's

} // namespace kelmor
