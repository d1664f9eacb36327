#pragma once

#include "engine/ui/UIWidget.h"

namespace kelmor
{

// A group of widgets with common transparency and clipping. All widgets of a panel with a higher depth are in front of those of
// other panels.
class UIPanel : public Component
{
    COMPONENT(UIPanel)

    int Depth() const { return m_depth; }
    void SetDepth(int depth);
    float Alpha() const { return m_alpha; }
    void SetAlpha(float alpha);

    bool IsClipping() const { return m_clips; }
    // Sets the clip region in units of this object. `softness` is the width of the faded edge.
    void SetClip(const Box& base, Vec2 softness = Vec2(0));
    const Box& BaseClip() const { return m_clip; }
    Vec2 Softness() const { return m_softness; }
    // Width of the faded edges: left, bottom, right, top. A scroll view sets it where there is more content.
    Vec4 Fade() const { return glm::max(m_fade, Vec4(m_softness, m_softness)); }
    void SetFade(const Vec4& widths);
    Vec2 ClipOffset() const { return m_offset; }
    void SetClipOffset(Vec2 offset);
    // The clip region, or the whole screen if nothing is clipped.
    Box FinalClip() const;

    Event<UIPanel&> onClipMove;

    // Moves the object to a local position and the clip region in the opposite direction. So the content moves, while its frame
    // remains in place.
    void Glide(Vec3 to, float strength);
    bool IsGliding() const { return m_glideStrength > 0; }
    void StopGliding();
    Event<> onGlided;

protected:
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    int m_depth = 0;
    float m_alpha = 1;
    bool m_clips = false;
    Box m_clip = Box::Around(Vec2(0), Vec2(0));
    Vec2 m_softness{0};
    Vec2 m_offset{0};
    Vec4 m_fade{0};
    Vec3 m_glideTo{0};
    float m_glideStrength = 0;
};

} // namespace kelmor
