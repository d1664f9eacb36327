#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIEffects.h"
#include "engine/ui/UITweens.h"

// Small components for templates.
namespace kelmor
{

// Shows a number of new things; hidden for 0.
class UINotification : public Component
{
    COMPONENT(UINotification)
    Ref<UILabel> label;
    void SetNumber(int number);

private:
    int m_number = 0;
};

// A text at the right edge of the screen with a background that fits.
class UITextBox : public Component
{
    COMPONENT(UITextBox)
    Ref<UILabel> text;
    Ref<UISurface> background;
    Vec2 borderPad{24, 16};
    void SetText(std::string value);
};

// The last row in lists of saved things, which sells one more place for gems. The list's screen handles the purchase.
class UIGemUnlockItem : public Component
{
    COMPONENT(UIGemUnlockItem)
    Ref<UIButton> btnUnlock;

private:
    void Ask();
};
inline Message<> UnlockRequest_{"UnlockRequest"};

// A card in a list, with a golden edge while it is selected.
class UIChoiceCard : public UIWidget
{
public:
    void SetChosen(bool isChosen);

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    bool m_isChosen = false;
};

// Rotates clockwise in steps.
class UISpriteRotate : public Component
{
    COMPONENT(UISpriteRotate)
    float rotateAngle = 45; // degrees a step
    float time = 0.2f;      // seconds a step

protected:
    void Enabled() override { Repeat(0, time, &Self::Turn); }
    void Disabled() override { Cancel(&Self::Turn); }

private:
    void Turn();
    float m_angle = 0;
};

// Plays the pictures in reverse order.
class UISpriteReveseAnimation : public UISpriteAnimation
{
    PLAIN_COMPONENT(UISpriteReveseAnimation)
    UISpriteReveseAnimation() { backwards = true; }
};

// Changes the colour of the light on this object and, if set, of those below.
class TweenLightColor : public ColorTween
{
    COMPONENT(TweenLightColor)
    bool includeChildren = false;

protected:
    void SetColor(const Color& color) override;
};

} // namespace kelmor
