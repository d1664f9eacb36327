#pragma once

#include "engine/Words.h"
#include "social/chat/ChatMessage.h"

// The texts of messages for the chat panel and the bar. Texts and names written by players are never read as markup or as a
// format.
namespace kelmor
{

bool IsShown(const MsgInfo& message); // to the local player, now
Text WordsOf(const MsgInfo& message);
Text HeaderOf(const MsgInfo& message);           // the sender
std::string ElapsedTime(const MsgInfo& message); // empty for the last minute
std::string WithLevel(std::string_view name, std::string_view level);

} // namespace kelmor
