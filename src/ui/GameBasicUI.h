#pragma once

#include "engine/ui/UIWidget.h"

namespace kelmor
{

// Gives the widget beside it a name, by which lessons point at it. Buttons have their own.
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
