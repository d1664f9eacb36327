#include "engine/ui/UITweens.h"

#include "engine/ui/UIPanel.h"

namespace kelmor
{
namespace
{
float AlphaOf(Object& object)
{
    if (const auto* widget = object.Get<UIWidget>()) return widget->Alpha();
    if (const auto* panel = object.Get<UIPanel>()) return panel->Alpha();
    return 1;
}

void SetAlpha(Object& object, const float& alpha)
{
    const float within = std::clamp(alpha, 0.0f, 1.0f); // some easing functions leave the range
    if (auto* widget = object.Get<UIWidget>())
        widget->SetAlpha(within);
    else if (auto* panel = object.Get<UIPanel>())
        panel->SetAlpha(within);
}

Color TintOf(Object& object)
{
    const auto* widget = object.Get<UIWidget>();
    return widget ? widget->Tint() : kWhite;
}

void SetTint(Object& object, const Color& color)
{
    if (auto* widget = object.Get<UIWidget>()) widget->SetTint(color);
}
} // namespace

void AlphaTween::Describe(Type<Self>& type) { type.Fields<&Self::from, &Self::to>(); }
void ColorTween::Describe(Type<Self>& type) { type.Fields<&Self::from, &Self::to>(); }
void SizeTween::Describe(Type<Self>& type) { type.Fields<&Self::from, &Self::to>(); }

void AlphaTween::Apply(float share) { SetAlpha(GetObject(), from + (to - from) * share); }
void ColorTween::Apply(float share) { SetColor(from + (to - from) * std::clamp(share, 0.0f, 1.0f)); }
void ColorTween::SetColor(const Color& color) { SetTint(GetObject(), color); }
void SizeTween::Apply(float share)
{
    if (auto* widget = GetObject().Get<UIWidget>()) widget->SetSize(from + (to - from) * share);
}

namespace Tweens
{
Tween<float> Fade(Object& object, float alpha, const TweenPlan& plan)
{
    auto& body = Make<float>(object, 0, alpha, plan);
    body.begin = AlphaOf;
    body.set = SetAlpha;
    return Tween<float>(body);
}

Tween<Color> Tint(Object& object, const Color& color, const TweenPlan& plan)
{
    auto& body = Make<Color>(object, {}, color, plan);
    body.begin = TintOf;
    body.set = SetTint;
    return Tween<Color>(body);
}
} // namespace Tweens

} // namespace kelmor
