#pragma once

#include "engine/Words.h"

#include <cstdint>
#include <string_view>

namespace kelmor
{

// Asks the player whether to watch a fight that is linked in a letter or in the chat.
//     const ChatLink won{"dc_replay", {.tapped = [](const ChatLine& line) { WatchFromChat(line.values[1]); }}};
void WatchFromChat(std::string_view battle);
void AskToWatch(std::int64_t battle);

// "A hard fight: Ansa has won it." The number says how hard a challenge was for its winner; one without a text adds nothing.
Text WithPrefix(int prefix, const Text& news);

} // namespace kelmor
