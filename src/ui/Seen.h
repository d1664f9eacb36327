#pragma once

#include "ui/GameUI.h"

namespace kelmor
{

// Whether this screen is visible, without dialogs and running animations. Check this in a process after waiting and before
// switching the screen, because the player may have left meanwhile.
//     co_await Seconds(0.5);
//     if (IsSeen("Crusader")) SwitchIn(ContextNodeType::CrusaderSetup);
inline bool IsSeen(const std::string& screen)
{
    return GameUI::CurrentScreen() == screen && GameUI::IsIdle() && !GameUI::IsAnyDialogOpened();
}

} // namespace kelmor
