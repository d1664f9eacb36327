#pragma once

#include "engine/Camera.h"
#include "engine/ui/UIRoot.h"

namespace kelmor
{

// The parent of widgets that follow points in the world. If it is missing or hidden, no such widgets are created.
class UIHudRoot : public Component
{
    PLAIN_COMPONENT(UIHudRoot)
    static Object* Current();                       // null if there is none or it is inactive
    static Object* Make(const std::string& source); // creates a widget from a template; null if there is no active root
    // Keeps all widgets unchanged while the camera is off, for example behind a full-screen picture.
    inline static bool rests = false;

protected:
    void Enabled() override;
};

// Keeps its object over a point in the world while the camera can see that point.
class UIFollow : public Component
{
    COMPONENT(UIFollow)

    Ref<Object> target;
    Ref<Camera> camera;        // null: the main camera
    Vec3 offset{0};            // relative to the target, in world space
    bool hidesChildren = true; // hides the children while the target can't be seen
    bool diesWithTarget = true;

    void Follow(Object& newTarget);
    // Stops following. The object then counts as visible and moves to its parent's centre.
    void MakeStatic();
    bool IsVisible() const { return m_isVisible; }
    // Updates everything in the next frame, or at once if `now` is set. Call it if children were shown or hidden by other code.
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

    struct View // everything that determines the position
    {
        const Camera* eye = nullptr;
        std::uint32_t eyeMoves = 0, targetMoves = 0, parentMoves = 0;
        float fieldOfView = 0;
        int width = 0, height = 0;
        bool isDrawn = false; // by the camera
        bool operator==(const View&) const = default;
    };
    View m_seen; // at the last update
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
