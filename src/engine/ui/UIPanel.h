#pragma once

#include "engine/ui/UIWidget.h"

namespace kelmor
{

// Widgets that are drawn together, faded together and cut at one frame. A panel of higher depth is in front as a whole.
class UIPanel : public Component
{
    COMPONENT(UIPanel)

    int Depth() const { return m_depth; }
    void SetDepth(int depth);
    float Alpha() const { return m_alpha; }
    void SetAlpha(float alpha);

    bool IsClipping() const { return m_clips; }
    // The frame in this object's units; softness is the width of the faded edge.
    void SetClip(const Box& base, Vec2 softness = Vec2(0));
    const Box& BaseClip() const { return m_clip; }
    Vec2 Softness() const { return m_softness; }
    // How wide each edge fades (left, bottom, right, top): a scroll view sets it where more lies beyond.
    Vec4 Fade() const { return glm::max(m_fade, Vec4(m_softness, m_softness)); }
    void SetFade(const Vec4& widths);
    Vec2 ClipOffset() const { return m_offset; }
    void SetClipOffset(Vec2 offset);
    // Without clipping: the whole screen.
    Box FinalClip() const;

    Event<UIPanel&> onClipMove;

    // Moves the object to a local position, the clip region the other way, so that the content glides under its frame.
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
