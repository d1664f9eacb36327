#include "engine/ui/UIPanel.h"

#include "engine/Engine.h"
#include "engine/ui/UIView.h"

#include <cmath>

namespace kelmor
{

void UIPanel::Describe(Type<Self>& type)
{
    type.Fields<&Self::m_depth, &Self::m_alpha, &Self::m_clips, &Self::m_clip, &Self::m_softness>();
}

void UIPanel::SetDepth(int depth)
{
    if (depth == m_depth) return;
    m_depth = depth;
    UIView::OrderChanged();
}

void UIPanel::SetAlpha(float alpha)
{
    if (alpha == m_alpha) return;
    m_alpha = alpha;
    UIView::LookChanged();
}

void UIPanel::SetClip(const Box& base, Vec2 softness)
{
    if (m_clips && m_clip == base && m_softness == softness) return;
    m_clips = true;
    m_clip = base;
    m_softness = softness;
    UIView::LookChanged();
    onClipMove(*this);
}

void UIPanel::SetFade(const Vec4& widths)
{
    if (std::exchange(m_fade, widths) != widths) UIView::LookChanged();
}

void UIPanel::SetClipOffset(Vec2 offset)
{
    if (offset == m_offset) return;
    m_offset = offset;
    UIView::LookChanged();
    onClipMove(*this);
}

Box UIPanel::FinalClip() const
{
    if (m_clips) return m_clip.Moved(m_offset);
    const UIRoot* root = UIRoot::Above(GetObject());
    return root ? root->ScreenBox().Through(glm::inverse(GetObject().ToWorld()) * root->GetObject().ToWorld()) : Box();
}

void UIPanel::Glide(Vec3 to, float strength)
{
    m_glideTo = to;
    m_glideStrength = strength;
}

void UIPanel::StopGliding() { m_glideStrength = 0; }

void UIPanel::Enabled() { UIView::OrderChanged(); }
void UIPanel::Disabled() { UIView::OrderChanged(); }

void UIPanel::Update()
{
    if (m_glideStrength <= 0) return;
    const Vec3 before = GetObject().LocalPosition();
    // The movement depends on real time, so it also works while the game is paused.
    const float share = 1 - std::exp(-m_glideStrength * static_cast<float>(std::min(Clock::RealFrame(), 0.1)));
    Vec3 after = before + (m_glideTo - before) * share;
    const bool arrived = std::abs(m_glideTo.x - after.x) < 0.5f && std::abs(m_glideTo.y - after.y) < 0.5f;
    if (arrived) {
        after = m_glideTo;
        m_glideStrength = 0;
    }
    GetObject().SetLocalPosition(after);
    SetClipOffset(m_offset - Vec2(after - before));
    if (arrived) onGlided();
}

} // namespace kelmor
