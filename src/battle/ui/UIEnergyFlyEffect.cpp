#include "battle/ui/UIEnergyFlyEffect.h"

#include "engine/Easing.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{

void UIEnergyFlyEffect::Fly(Object& parent, const Vec3& from, const Vec3& to, float delay)
{
    auto& spark = Object::Make("energy", &parent).Add<UIEnergyFlyEffect>();
    spark.m_from = from;
    spark.m_to = to;
    spark.m_timeElapsed = -delay;
    spark.SetDepth(NextWidgetDepth(parent));
    spark.SetAlpha(0);
    const Vec3 way = to - from;
    spark.GetObject().SetLocalRotation(TurnAbout(kForward, glm::degrees(std::atan2(way.y, way.x))));
    spark.GetObject().SetPosition(from);
}

void UIEnergyFlyEffect::Update()
{
    m_timeElapsed += static_cast<float>(Clock::Frame());
    if (m_timeElapsed < 0) return;
    const float way = std::clamp(m_timeElapsed / duration, 0.0f, 1.0f);
    GetObject().SetPosition(glm::mix(m_from, m_to, EaseAt(Ease::InCubic, way)));
    SetAlpha(std::min(way * 8, 1.0f));
    if (way >= 1) GetObject().Destroy();
}

void UIEnergyFlyEffect::Draw(Canvas& canvas, const Rect& area) const
{
    // A round head with a tail.
    const float radius = area.height / 2;
    const Vec2 head{area.Right() - radius, area.Center().y};
    canvas.Fill(Shape::Polygon({{area.x, head.y}, {head.x, head.y - radius * 0.7f}, {head.x, head.y + radius * 0.7f}}),
                theme::kGold.WithAlpha(0.55f));
    canvas.Fill(Shape::Oval({head.x - radius, area.y, area.height, area.height}),
                Paint::Outwards({kWhite, theme::kGold, theme::kGold.WithAlpha(0)}));
}

} // namespace kelmor
