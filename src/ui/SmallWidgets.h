#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIEffects.h"
#include "engine/ui/UITweens.h"

// For layouts: small things that need no code around them.
namespace kelmor
{

// How many new ones there are; nothing for none.
class UINotification : public Component
{
    COMPONENT(UINotification)
    Ref<UILabel> label;
    void SetNumber(int number);

private:
    int m_number = 0;
};

// A text at the right edge of the screen, on a surface that fits it.
class UITextBox : public Component
{
    COMPONENT(UITextBox)
    Ref<UILabel> text;
    Ref<UISurface> background;
    Vec2 borderPad{24, 16};
    void SetText(std::string value);
};

// Behind a list of what the player has saved: one more place, for gems. Whoever shows the list asks and pays.
class UIGemUnlockItem : public Component
{
    COMPONENT(UIGemUnlockItem)
    Ref<UIButton> btnUnlock;

private:
    void Ask();
};
inline Message<> UnlockRequest_{"UnlockRequest"};

// A card of a list, with a golden rim while it is the chosen one.
class UIChoiceCard : public UIWidget
{
public:
    void SetChosen(bool isChosen);

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    bool m_isChosen = false;
};

// Turns step by step, clockwise.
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

// The last picture first.
class UISpriteReveseAnimation : public UISpriteAnimation
{
    PLAIN_COMPONENT(UISpriteReveseAnimation)
    UISpriteReveseAnimation() { backwards = true; }
};

// Colours the light beside it, and those below as well if it is told to.
class TweenLightColor : public ColorTween
{
    COMPONENT(TweenLightColor)
    bool includeChildren = false;

protected:
    void SetColor(const Color& color) override;
};

} // namespace kelmor
