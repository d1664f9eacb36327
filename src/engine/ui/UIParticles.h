#pragma once

#include "engine/ui/UIWidget.h"

namespace kelmor
{

// Shows the emitters below it in the interface, as far as its size reaches: their units are those of the interface.
//     fx_ui_notice
//         [FXInstance]
//         [UIParticles]
//             size: 500 300
//         sparks
//             [Particles]
class UIParticles : public UIWidget
{
    COMPONENT(UIParticles)
    bool fits = false; // grows or shrinks so that it covers the widget that it is played on

protected:
    void Enabled() override;
    void LateUpdate() override;

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    bool m_isFlying = false;
};

} // namespace kelmor
