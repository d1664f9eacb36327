#pragma once

#include "engine/Words.h"
#include "social/chat/ChatMessage.h"

// What panel and bar show of a message. What players have written, names included, is never read as markup or as a format.
namespace kelmor
{

bool IsShown(const MsgInfo& message); // now, to this player
Text WordsOf(const MsgInfo& message);
std::string HeaderOf(const MsgInfo& message);    // the sender
std::string ElapsedTime(const MsgInfo& message); // empty for the last minute
std::string WithLevel(std::string_view name, std::string_view level);

} // namespace kelmor
