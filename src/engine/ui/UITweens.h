#pragma once

#include "engine/Tween.h"
#include "engine/Tweener.h"

// Tweens for the look of widgets and panels.
namespace kelmor
{

class AlphaTween : public Tweener // changes the object's widget, or its panel if there is no widget
{
    COMPONENT(AlphaTween)
    float from = 1, to = 1;

private:
    void Apply(float share) override;
};

class ColorTween : public Tweener
{
    COMPONENT(ColorTween)
    Color from = kWhite, to = kWhite;

protected:
    void Apply(float share) override;
    virtual void SetColor(const Color& color); // sets the colour of the object's widget
};

class SizeTween : public Tweener
{
    COMPONENT(SizeTween)
    Vec2 from{100}, to{100};

private:
    void Apply(float share) override;
};

namespace Tweens
{
Tween<float> Fade(Object& object, float alpha, const TweenPlan& plan = {});
Tween<Color> Tint(Object& object, const Color& color, const TweenPlan& plan = {});
} // namespace Tweens

} // namespace kelmor
