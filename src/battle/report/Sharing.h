#pragma once

#include "battle/report/CombatReport.h"

namespace kelmor
{

enum class ChatWindowType
{
    World = 0,
    Sessions = 1, // private chats
    Alliance = 2,
    Session = 3, // a single private chat
    TV = 4,
    None = 5
};

// Sharing a battle in the chat, so that others can watch it. Not possible without a chat.
bool CanShare(const Battle& battle);
bool MayShare(proto::BattleMode mode); // whether fights of this mode can be shared at all
bool IsInAlliance();                   // whether the player's alliance has a chat
std::string NameOfBattle(const Battle& battle, const UICombatReportStats& stats);
std::string LinkTo(const Battle& battle, const std::string& name);
void ShareReplay(std::string link, std::string name); // asks for the chat first

} // namespace kelmor
