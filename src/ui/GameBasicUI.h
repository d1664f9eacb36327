#pragma once

#include "engine/ui/UIWidget.h"

namespace kelmor
{

// Gives the widget on the same object a name for the tutorial. Buttons have names of their own.
//     energyGrid
//         [GameBasicUI]
//             id: CombatEnergy
class GameBasicUI : public Component
{
    COMPONENT(GameBasicUI)
    std::string id;

protected:
    void Enabled() override;
};

} // namespace kelmor
