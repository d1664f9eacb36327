#pragma once

#include "engine/Process.h"
#include "ui/stage/UISceneView.h"

namespace kelmor
{

// Shows a chest: closed, with something in it that wants out, until it opens. Wait for that before showing the contents:
//     displayViewer->ShowChest();
//     co_await displayViewer->PlayChest();                    also without ShowChest
class ChestOpenViewer : public UISceneView
{
    PLAIN_COMPONENT(ChestOpenViewer)
    static constexpr double delayBeforeChestOpen = 0.5, delayBeforeDialogOpen = 1.5;
    void ShowChest();
    Process PlayChest(double delay = delayBeforeChestOpen);

private:
    void Rattle();
    Ref<Object> m_chest;
};

} // namespace kelmor
