#pragma once

#include "engine/ui/UIWidget.h"

namespace kelmor
{

// Energy in cells of ten: what there is, or what an ability costs. A cell that has just become full flashes.
//     grid->SetTotal(50); grid->SetCurrent(25);       two full ones, half of one, two empty ones
class UIEnergyGrid : public UIWidget
{
    COMPONENT(UIEnergyGrid)
    UIEnergyGrid() { SetSize({400, 34}); }
    static constexpr float ENERGY_DIVIDER = 10;
    int cells = 5; // at most

    void SetTotal(float total);
    void SetCurrent(float current);
    float Total() const { return m_total; }
    float Current() const { return m_current; }

protected:
    void Update() override;

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 6; }
    float m_total = -1, m_current = -1;
    int m_firstFlash = 0, m_endFlash = 0; // the cells
    float m_flash = 0;                    // how bright
};

} // namespace kelmor
