#pragma once

#include "ui/Prompts.h"

namespace kelmor
{

// Shows news of the campaign after the battle's report has been closed. A tap asks the player, then opens the chapter.
//     TellFromTheRoad({.title = "DUNGEON/FOUND", .content = "..."}, chapter, {.title = "DUNGEON/GO_THERE"});
// Without a question, a tap does nothing.
void TellFromTheRoad(UICityNoticeInfo notice, int chapter, UIPromptInfo question = {});
std::string NumberOf(int chapter); // "Chapter II", as on the map

} // namespace kelmor
