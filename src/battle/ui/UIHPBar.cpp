#include "battle/ui/UIHPBar.h"

#include "battle/CombatObjMgr.h"
#include "battle/army/Army.h"
#include "config/Configurations.h"
#include "engine/Easing.h"
#include "engine/Engine.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
namespace
{
const Setting<bool> kUnified{"UnifiedHPBarEnabled", true};
constexpr float kMostMarks = 20;

int LargestHealth()
{
    int largest = 0;
    for (const Army* army : CombatObjMgr::GetAllArmies())
        if (!army->IsBoss) largest = std::max(largest, army->ICO_Stats.MaxHp());
    return largest;
}
} // namespace

void UIHPBar::Describe(Type<Self>& type)
{
    type.Fields<&Self::fill, &Self::reductionEffectThreshold, &Self::reductionEffectDuration, &Self::reductionEffectDelay,
                &Self::meters>();
}

void UIHPBar::SetLayer(const Color& top, const Color& next)
{
    if (fill == top && m_next == next) return;
    fill = top;
    m_next = next;
    Changed();
}

int UIHPBar::UnitHP(int largest)
{
    constexpr int kParts = 10;
    for (std::int64_t unit = 1;; unit *= 10)
        for (const int step : {1, 2, 5})
            if (unit * step * kParts >= largest) return static_cast<int>(unit * step);
}

bool UIHPBar::SetHP(int current, int max, int extend)
{
    current = std::max(current, 0);
    max = std::max(max, 1);
    extend = std::max(extend, 0);
    if (current == m_current && max == m_max && extend == m_extend) return false;
    const float lost =
        static_cast<float>(m_current) / static_cast<float>(m_max) - static_cast<float>(current) / static_cast<float>(max);
    const float target = static_cast<float>(current + extend) / static_cast<float>(max + extend);
    if (lost >= reductionEffectThreshold) {
        m_trailsFrom = std::max(m_trailing, target);
        m_trailsSince = 0;
    } else if (m_trailsSince < 0)
        m_trailing = target;
    m_current = current;
    m_max = max;
    m_extend = extend;
    Changed();
    return true;
}

void UIHPBar::Update()
{
    if (m_trailsSince < 0) return;
    m_trailsSince += static_cast<float>(Clock::Frame());
    const float way = std::clamp((m_trailsSince - reductionEffectDelay) / reductionEffectDuration, 0.0f, 1.0f);
    const float target = static_cast<float>(m_current + m_extend) / static_cast<float>(m_max + m_extend);
    m_trailing = std::lerp(m_trailsFrom, target, EaseAt(Ease::InOutCubic, way));
    if (way >= 1) m_trailsSince = -1;
    Changed();
}

void UIHPBar::Draw(Canvas& canvas, const Rect& area) const
{
    const float radius = std::min(area.height / 2, 5.0f);
    canvas.Fill(Shape::Box(area, radius), Color::Hex(0x0A0F1C, 0.85f));
    const Rect inner = area.Grown(-2);
    const auto total = static_cast<float>(m_max + std::max(m_extend, 0));
    const auto part = [&](float from, float to, const Color& color) {
        if (to <= from) return;
        canvas.Fill(Rect{inner.x + inner.width * from, inner.y, inner.width * (to - from), inner.height},
                    Paint::Down({color.Mixed(kWhite, 0.25f), color}));
    };
    const auto kept = canvas.Keep();
    canvas.Clip(Shape::Box(inner, std::max(radius - 2, 0.0f)));
    if (m_next.a > 0) part(0, 1, m_next);
    const float left = static_cast<float>(std::max(m_current, 0)) / total;
    const float shielded = left + static_cast<float>(std::max(m_extend, 0)) / total;
    part(shielded, m_trailing, theme::kText.Mixed(theme::kBad, 0.5f));
    part(left, shielded, theme::kText);
    part(0, left, fill);
    if (!meters) return;
    const int largest = kUnified ? LargestHealth() : 0;
    const float marks = std::min(total / static_cast<float>(UnitHP(largest > 0 ? largest : m_max)), kMostMarks);
    for (float i = 1; i < marks; ++i)
        canvas.Fill(Rect{inner.x + inner.width * i / marks - 0.5f, inner.y, 1, inner.height * 0.55f}, kBlack.WithAlpha(0.45f));
}

} // namespace kelmor
