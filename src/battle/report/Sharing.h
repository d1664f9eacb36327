#pragma once

#include "battle/report/CombatReport.h"

namespace kelmor
{

enum class ChatWindowType
{
    World = 0,
    Alliance = 2
};

// Telling others of a battle, so that they can watch it. Without a chat there is nobody to tell.
bool CanShare(const Battle& battle);
bool IsInAlliance(); // one that can be told
std::string NameOfBattle(const Battle& battle, const UICombatReportStats& stats);
void TellOfBattle(const Battle& battle, const std::string& name, ChatWindowType channel);
void TellOfReplay(const std::string& link, ChatWindowType channel);

} // namespace kelmor
