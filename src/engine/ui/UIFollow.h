#pragma once

#include "engine/Camera.h"
#include "engine/ui/UIRoot.h"

namespace kelmor
{

// Where widgets live that follow points of the world. It may be absent or hidden: then nobody makes any.
class UIHudRoot : public Component
{
    PLAIN_COMPONENT(UIHudRoot)
    static Object* Current();                       // null unless it is active
    static Object* Make(const std::string& source); // of a template, for whoever then follows something; null: nobody may
    inline static bool rests = false;               // the camera is off for a while, behind a picture: all stays as it was

protected:
    void Enabled() override;
};

// Keeps its object over something in the world, as long as the camera sees that.
class UIFollow : public Component
{
    COMPONENT(UIFollow)

    Ref<Object> target;
    Ref<Camera> camera;        // none: the main one
    Vec3 offset{0};            // from the target, in the world
    bool hidesChildren = true; // while it can't be seen
    bool diesWithTarget = true;

    void Follow(Object& newTarget);
    // No longer: it counts as visible and lies at its parent's middle.
    void MakeStatic();
    bool IsVisible() const { return m_isVisible; }
    // Forgets what it was, so that children shown or hidden meanwhile are put right; at once if asked.
    void Refresh(bool now);
    void ShowChildren(bool shown);
    Event<bool> onVisibleChanged;

protected:
    void Enabled() override { Place(); }
    void LateUpdate() override { Place(); }

private:
    void Place();
    void SetVisible(bool visible);
    bool m_isFollowing = false, m_isVisible = false, m_isKnown = false;

    struct View // what its place follows from
    {
        const Camera* eye = nullptr;
        std::uint32_t eyeMoves = 0, targetMoves = 0, parentMoves = 0;
        float fieldOfView = 0;
        int width = 0, height = 0;
        bool isDrawn = false; // by that camera
        bool operator==(const View&) const = default;
    };
    View m_seen; // when it was last put right
};

// Fits a camera's rectangle between two markers of the interface.
class UIViewport : public Component
{
    PLAIN_COMPONENT(UIViewport)

    Ref<Camera> camera;
    Ref<Object> topLeft, bottomRight;

protected:
    void LateUpdate() override;
};

} // namespace kelmor
