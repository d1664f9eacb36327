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
    virtual std::optional<Target> Find() = 0; // none: it can't be tapped (yet)
    virtual void Found() {}                   // for the first time
    void Tapped();                            // that was it
    ArrowType m_arrowType = ArrowType::None;  // none: from where there is room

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

// A place of the world, in units of the interface's root; none while no camera sees it.
std::optional<Vec2> WorldPointToUI(const Vec3& place);
// The square round it that holds what is so large.
std::optional<Box> WorldBoundsToUI(const Bounds& bounds);
// The widget that would get a touch there without the tutorial.
const UIWidget* TopmostBelowLesson(Vec2 pixels);

} // namespace kelmor
