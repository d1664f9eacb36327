#pragma once

#include "engine/ui/UIWidget.h"

#include <algorithm>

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
    float Filled(int cell) const; // 0 to 1; counted from 0
    Vec3 PlaceOf(int cell) const; // its middle, in the world

protected:
    void Update() override;

private:
    int Shown() const; // cells
    float CellWidth() const;
    float Gap() const { return std::min(Height() * 0.22f, 8.0f); }
    float Slant() const { return Height() * 0.3f; }
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 6; }
    float m_total = -1, m_current = -1;
    int m_firstFlash = 0, m_endFlash = 0; // the cells
    float m_flash = 0;                    // how bright
};

} // namespace kelmor
