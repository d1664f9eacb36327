#include "battle/ui/UIEnergyGrid.h"

#include "engine/Engine.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{

void UIEnergyGrid::Describe(Type<Self>& type) { type.Fields<&Self::cells>(); }

void UIEnergyGrid::SetTotal(float total)
{
    total = std::clamp(total, 0.0f, static_cast<float>(cells) * ENERGY_DIVIDER);
    if (std::exchange(m_total, total) != total) Changed();
}

void UIEnergyGrid::SetCurrent(float current)
{
    current = std::clamp(current, 0.0f, std::max(m_total, 0.0f));
    if (current == m_current) return;
    const auto full = [](float energy) { return static_cast<int>(std::max(energy, 0.0f) / ENERGY_DIVIDER); };
    if (full(current) > full(m_current)) {
        m_firstFlash = full(m_current);
        m_endFlash = full(current);
        m_flash = 1;
    }
    // Invisible changes aren't drawn.
    const bool isSeen = std::lround(current * 4) != std::lround(m_current * 4);
    m_current = current;
    if (isSeen) Changed();
}

void UIEnergyGrid::Update()
{
    if (m_flash <= 0) return;
    m_flash = std::max(0.0f, m_flash - static_cast<float>(Clock::Frame()) * 2.5f);
    Changed();
}

int UIEnergyGrid::Shown() const { return std::max(static_cast<int>(std::ceil(m_total / ENERGY_DIVIDER)), 0); }

float UIEnergyGrid::CellWidth() const
{
    const auto count = static_cast<float>(std::max(Shown(), 1));
    return (Width() - Gap() * (count - 1) - Slant()) / count;
}

float UIEnergyGrid::Filled(int cell) const
{
    return std::clamp(m_current / ENERGY_DIVIDER - static_cast<float>(cell), 0.0f, 1.0f);
}

Vec3 UIEnergyGrid::PlaceOf(int cell) const
{
    const float x = LocalBox().left + (CellWidth() + Slant()) / 2 + static_cast<float>(cell) * (CellWidth() + Gap());
    return Vec3(GetObject().ToWorld() * Vec4(x, LocalBox().Center().y, 0, 1));
}

void UIEnergyGrid::Draw(Canvas& canvas, const Rect& area) const
{
    const int count = Shown();
    const float gap = Gap(), slant = Slant(), width = CellWidth();
    for (int i = 0; i < count; ++i) {
        const float left = area.x + static_cast<float>(i) * (width + gap);
        const auto cell = [&](float share, float inset) {
            const float end = left + width * share;
            return Shape::Polygon({{left + slant + inset, area.y + inset},
                                   {end + slant - inset, area.y + inset},
                                   {end - inset, area.Bottom() - inset},
                                   {left + inset, area.Bottom() - inset}});
        };
        canvas.Fill(cell(1, 0), theme::kNight.WithAlpha(0.8f));
        const float share = Filled(i);
        const bool isFull = share >= 1;
        if (share > 0) {
            const Color color = isFull ? theme::kGold : Color::Hex(0x7FA8D9);
            canvas.Fill(cell(std::lerp(0.15f, 1.0f, share), 3), Paint::Down({color.Mixed(kWhite, 0.35f), color}));
        }
        if (m_flash > 0 && i >= m_firstFlash && i < m_endFlash) canvas.Fill(cell(1, -2), kWhite.WithAlpha(m_flash * 0.8f));
        canvas.Outline(cell(1, 0), isFull ? theme::kGoldDeep : theme::kEdge, 1.5f);
    }
}

} // namespace kelmor
