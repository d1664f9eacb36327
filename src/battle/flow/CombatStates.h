#pragma once

#include "config/SimpleStateMachine.h"

namespace kelmor
{

inline const StateName kIdle{"Idle State"}, kLoadScene{"Load Scene State"}, kInstall{"Install Battle State"},
    kDeploy{"Deploy State"}, kStartBattle{"Start Battle State"}, kBattle{"Battle State"}, kEndBattle{"End Battle State"},
    kBattleReport{"Battle Report"}, kHold{"TV Hold State"}, kStartReplay{"Start Replay State"}, kReplay{"Replay State"},
    kReplayEnd{"Replay End State"}, kWalkIn{"Init Tutorial Battle State"}, kDebug{"Debug State"};

} // namespace kelmor
