#pragma once

#include "engine/Tween.h"
#include "engine/ui/UIPictures.h"
#include "ui/TutorialOverlay.h"

// Pointers in front of the screens. They remain until their creator removes them.
namespace kelmor
{

// An arrow that follows a widget.
class UITutorialArrow : public Component
{
    PLAIN_COMPONENT(UITutorialArrow)
    void AnchorToTarget(UIWidget& target, TutorialOverlay::ArrowType type, float away);

protected:
    void LateUpdate() override;

private:
    Ref<UIWidget> m_target;
    TutorialOverlay::ArrowType m_type{};
    float m_away = 0;
};

// A hand that shows how to drag.
class UITutorialFinger : public UIWidget
{
    PLAIN_COMPONENT(UITutorialFinger)
    UITutorialFinger() { SetSize({96, 120}); }
    Vec2 from{0}, to{0};  // it slides from here to there, again and again
    float seconds = 1.1f; // for each time

protected:
    void Update() override;

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    float m_time = 0;
};

// Rings that spread from where to tap.
class UITutorialTapEffect : public UIWidget
{
    PLAIN_COMPONENT(UITutorialTapEffect)
    UITutorialTapEffect() { SetSize(Vec2(170)); }

protected:
    void Update() override;

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    float m_time = 0;
};

// Four corners that fly from one rectangle to a widget, and stay round it.
class GameTutorialRemindTween : public UIWidget
{
    PLAIN_COMPONENT(GameTutorialRemindTween)
    static constexpr float kLeast = 100; // on each side
    void StartTween(const Box& from, UIWidget& to);

protected:
    void LateUpdate() override;

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 8; }
    Box m_from;
    Ref<UIWidget> m_to;
    float m_time = 0;
};

// Round what a widget shows, in the units of the interface's root.
Box BoundsOf(const UIWidget& widget);

} // namespace kelmor
