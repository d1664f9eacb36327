#pragma once

#include "engine/Space.h"
#include "engine/ui/Box.h"
#include "engine/ui/UITouch.h"
#include "tutorial/actions/BasicText.h"

#include <optional>

namespace kelmor
{

// Makes the player tap a certain target. A hole in the mask follows the target, and an animated finger points at it. The whole
// screen is blocked until the target can be tapped, but a dialog in front of it can always be answered. If repeated taps have
// no effect, the lesson gives up.
class GuidedTap : public TActionBasicText
{
    PLAIN_COMPONENT(GuidedTap)
public:
    void Execute() override;
    void UpdateAction() override;
    void Abort() override;

protected:
    using ArrowType = TutorialOverlay::ArrowType;
    struct Target
    {
        Box box;                // in units of the interface's root
        const UIWidget* widget; // null: the target is an object of the world
    };
    virtual std::optional<Target> Find() = 0; // empty: there is no target that can be tapped now
    virtual void Found() {}                   // called when the target has appeared
    void Tapped();                            // call when the target has been tapped; completes the action
    ArrowType m_arrowType = ArrowType::None;  // None: a side with enough room is chosen

private:
    enum class Mask
    {
        Whole,
        Hole,
        Aside
    };
    void SetMask(Mask mask);
    void CheckForBlockedButton();
    void Touched(const UIFinger& finger);
    void Resized();
    Mask m_mask = Mask::Whole;
    bool m_wasFound = false, m_isOver = false;
    int m_vainTaps = 0;
    Ref<Object> m_tapEffect;
};

// Converts a place of the world to units of the interface's root. Empty if no camera sees the place.
std::optional<Vec2> WorldPointToUI(const Vec3& place);
// The rectangle in the interface that encloses an object of the world with these bounds. Empty if no camera sees the object.
std::optional<Box> WorldBoundsToUI(const Bounds& bounds);
// The widget that would receive a touch at this position if the tutorial's overlay weren't there.
const UIWidget* TopmostBelowLesson(Vec2 pixels);

} // namespace kelmor
