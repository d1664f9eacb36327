#pragma once

#include "engine/ui/UIWidget.h"

namespace kelmor
{

// Shows the particle emitters below it in the interface, within its own rectangle. Their units are UI units.
//     fx_ui_notice
//         [FXInstance]
//         [UIParticles]
//             size: 500 300
//         sparks
//             [Particles]
class UIParticles : public UIWidget
{
    COMPONENT(UIParticles)
    bool fits = false; // scales the effect to the size of the widget on which it is played

protected:
    void Enabled() override;
    void LateUpdate() override;

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    bool m_isFlying = false;
};

} // namespace kelmor
