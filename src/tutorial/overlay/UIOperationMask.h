#pragma once

#include "battle/ui/UICombatCommanderBar.h"
#include "ui/TutorialOverlay.h"

namespace kelmor
{

inline Message<> HandleMaskTap_{"HandleMaskTap"};

// Takes the touches on one side of the hole. It isn't seen.
class GameMaskTutorialCollider : public UIWidget
{
    COMPONENT(GameMaskTutorialCollider)
    GameMaskTutorialCollider();
    Box area;
    Box TouchBox() const override { return area; }

protected:
    void Created() override;

private:
    void Tap() { SendUp(HandleMaskTap_); }
};

// Blocks all touches except in a hole, which is highlighted and marked with an arrow. The rest of the screen isn't darkened,
// because the player has to see it. Without a size there is no hole, and the mask is invisible.
class UIOperationMask : public Component
{
    COMPONENT(UIOperationMask)
    Ref<UIReadyRim> rim; // breathing

    void SetHole(const Box& hole);
    const Box& Hole() const { return m_hole; }
    bool HasHole() const { return m_hole.Width() > 0; }
    void SetArrow(TutorialOverlay::ArrowType type);

protected:
    void Created() override;
    void Update() override;

private:
    Box m_hole = Box::Around(Vec2(0), Vec2(0));
    std::vector<Ref<GameMaskTutorialCollider>> m_sides;
    Ref<Object> m_arrow;
    TutorialOverlay::ArrowType m_type{};
    float m_breath = 0;
};

// An arrow that points at this place: outside of a rectangle, at the middle of its edge.
Object* MakeArrow(Object& parent);
void PlaceArrow(Object& arrow, const Box& target, TutorialOverlay::ArrowType type, float away = 0);

} // namespace kelmor
