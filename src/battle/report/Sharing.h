#pragma once

#include "battle/report/CombatReport.h"

#include <functional>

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
bool MayShare(proto::BattleMode mode);       // whether fights of this mode can be shared at all
bool MayShareReplay(proto::BattleMode mode); // the same during a replay and in the history
std::string NameOfBattle(const Battle& battle, const UICombatReportStats& stats);
// The name that the chat shows for a shared battle. `key` comes from the link; empty: only the mode is known.
std::string NameInChat(proto::BattleMode mode, const std::string& key);
std::string LinkTo(const Battle& battle, const std::string& name);
// A link to a fight by its number alone. `place`: what NameInChat takes as its key.
std::string InstantReplay(std::int64_t battle, proto::BattleMode mode, const std::string& place);
// Posts the player's own fight from its replay; empty: it can't be shared.
std::function<void()> SharingOf(const proto::MsgCombatReplayRsp& replay, const std::string& owner);
void ShareReplay(std::string link, std::string name); // asks for the chat first

} // namespace kelmor
