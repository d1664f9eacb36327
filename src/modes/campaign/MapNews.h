#pragma once

#include "ui/Prompts.h"

namespace kelmor
{

// News from the road: shown once the battle's report has been read. Whoever taps them is asked, and led into the chapter.
//     TellFromTheRoad({.title = "DUNGEON/FOUND", .content = "..."}, chapter, {.title = "DUNGEON/GO_THERE"});
// Without a question, a tap leads nowhere.
void TellFromTheRoad(UICityNoticeInfo notice, int chapter, UIPromptInfo question = {});
std::string NumberOf(int chapter); // "Chapter II", as the map has it

} // namespace kelmor
