#pragma once

#include "battle/report/CombatReport.h"

namespace kelmor
{

enum class ChatWindowType
{
    World = 0,
    Sessions = 1, // with whom he talks in private
    Alliance = 2,
    Session = 3, // one of these talks
    TV = 4,
    None = 5
};

// Telling others of a battle, so that they can watch it. Without a chat there is nobody to tell.
bool CanShare(const Battle& battle);
bool MayShare(proto::BattleMode mode); // whether fights of this mode can be shared at all
bool IsInAlliance();                   // one that can be told
std::string NameOfBattle(const Battle& battle, const UICombatReportStats& stats);
void TellOfBattle(const Battle& battle, const std::string& name, ChatWindowType channel);
void TellOfReplay(const std::string& link, ChatWindowType channel);

} // namespace kelmor
