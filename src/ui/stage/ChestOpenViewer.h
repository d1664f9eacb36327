#pragma once

#include "engine/Process.h"
#include "ui/stage/UISceneView.h"

namespace kelmor
{

// Shows a chest that opens. Wait for it before showing the contents:
//     co_await displayViewer->PlayChest();
class ChestOpenViewer : public UISceneView
{
    PLAIN_COMPONENT(ChestOpenViewer)
    static constexpr double delayBeforeChestOpen = 0.5, delayBeforeDialogOpen = 1.5;
    Process PlayChest();

private:
    Ref<Object> m_chest;
};

} // namespace kelmor
