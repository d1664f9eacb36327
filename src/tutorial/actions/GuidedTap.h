#pragma once

#include "engine/Space.h"
#include "engine/ui/Box.h"
#include "engine/ui/UITouch.h"
#include "tutorial/actions/BasicText.h"

#include <optional>

namespace kelmor
{

// Makes the player tap one thing and nothing else: a hole in the mask is over it, wherever it goes, and a finger's way to it is
// shown. Until it can be tapped the whole screen is taken; but a dialog in front of it can always be answered. Who taps it
// again and again without anything coming of it is left alone.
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
        const UIWidget* widget; // null: it lies in the world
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
// What takes a touch there when nobody is taught.
const UIWidget* TopmostBelowLesson(Vec2 pixels);

} // namespace kelmor
