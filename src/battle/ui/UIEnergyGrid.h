#pragma once

#include "engine/ui/UIWidget.h"

#include <algorithm>

namespace kelmor
{

// Shows energy, or an ability's cost, as cells of ten. A cell flashes when it becomes full.
//     grid->SetTotal(50); grid->SetCurrent(25);       two full cells, a half one and two empty ones
class UIEnergyGrid : public UIWidget
{
    COMPONENT(UIEnergyGrid)
    UIEnergyGrid() { SetSize({400, 34}); }
    static constexpr float ENERGY_DIVIDER = 10;
    int cells = 5; // maximum number of cells

    void SetTotal(float total);
    void SetCurrent(float current);
    float Total() const { return m_total; }
    float Current() const { return m_current; }
    float Filled(int cell) const; // 0 to 1; counted from 0
    Vec3 PlaceOf(int cell) const; // its centre, in world coordinates

protected:
    void Update() override;

private:
    int Shown() const; // number of visible cells
    float CellWidth() const;
    float Gap() const { return std::min(Height() * 0.22f, 8.0f); }
    float Slant() const { return Height() * 0.3f; }
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 6; }
    float m_total = -1, m_current = -1;
    int m_firstFlash = 0, m_endFlash = 0; // the cells that flash: from the first to before the end
    float m_flash = 0;                    // brightness of the flash, 0 to 1
};

} // namespace kelmor
