#pragma once

#include "ui/GameUI.h"

namespace kelmor
{

// The player sees this screen, nothing lies on it, and nothing else is coming. A process that has waited asks before it leads
// him on: he may have gone elsewhere meanwhile, and stays there.
//     co_await Seconds(0.5);
//     if (IsSeen("Crusader")) SwitchIn(ContextNodeType::CrusaderSetup);
inline bool IsSeen(const std::string& screen)
{
    return GameUI::CurrentScreen() == screen && GameUI::IsIdle() && !GameUI::IsAnyDialogOpened();
}

} // namespace kelmor
