#pragma once

#include "battle/ui/UICombatCommanderBar.h"
#include "ui/TutorialOverlay.h"

namespace kelmor
{

inline Message<> HandleMaskTap_{"HandleMaskTap"};

// Blocks the touches on one side of the hole, close to it. It isn't seen. Because it has no use itself, a touch on it is meant
// for the button in the hole.
class UIMaskEdge : public UIWidget
{
    PLAIN_COMPONENT(UIMaskEdge)
    UIMaskEdge();
    Box area;
    Box TouchBox() const override { return area; }
};

// Takes the touches farther away.
class GameMaskTutorialCollider : public UIMaskEdge
{
    COMPONENT(GameMaskTutorialCollider)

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
    std::vector<Ref<UIMaskEdge>> m_edges, m_sides;
    Ref<Object> m_arrow;
    TutorialOverlay::ArrowType m_type{};
    float m_breath = 0;
};

// An arrow that points at this place: outside of a rectangle, at the middle of its edge.
Object* MakeArrow(Object& parent);
void PlaceArrow(Object& arrow, const Box& target, TutorialOverlay::ArrowType type, float away = 0);

} // namespace kelmor
