#include "tutorial/overlay/Pointers.h"

#include "engine/Easing.h"
#include "engine/Engine.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "tutorial/overlay/UIOperationMask.h"

#include <array>
#include <cmath>

namespace kelmor
{

Box BoundsOf(const UIWidget& widget)
{
    const UIRoot* root = UIRoot::Above(widget.GetObject());
    return root ? widget.LocalBox().Through(glm::inverse(root->GetObject().ToWorld()) * widget.GetObject().ToWorld()) : Box();
}

void UITutorialArrow::AnchorToTarget(UIWidget& target, TutorialOverlay::ArrowType type, float away)
{
    m_target = target;
    m_type = type;
    m_away = away;
    LateUpdate();
}

void UITutorialArrow::LateUpdate()
{
    if (!m_target) return GetObject().Destroy();
    for (Object* arrow : GetObject().Children()) arrow->SetActive(m_target->GetObject().IsActive());
    PlaceArrow(GetObject(), BoundsOf(*m_target), m_type, m_away);
}

// ---- the finger

void UITutorialFinger::Update()
{
    constexpr float kRest = 0.5f; // seconds
    m_time = std::fmod(m_time + static_cast<float>(Clock::RealFrame()), seconds + 2 * kRest);
    const float share = EaseAt(Ease::InOutQuad, std::clamp((m_time - kRest) / seconds, 0.0f, 1.0f));
    constexpr Vec2 kFromTip{25, -56};
    GetObject().SetLocalPosition(Vec3(glm::mix(from, to, share) + kFromTip, 0));
}

void UITutorialFinger::Draw(Canvas& canvas, const Rect&) const
{
    // The tip of the index finger is at the target.
    constexpr Rect kIndex{12, 4, 22, 74}, kMiddle{34, 44, 19, 40}, kRing{51, 47, 18, 38}, kLittle{67, 53, 16, 32},
        kPalm{12, 62, 71, 48}, kThumb{2, 60, 20, 34};
    constexpr std::array kParts{kThumb, kIndex, kMiddle, kRing, kLittle, kPalm};
    for (const Rect& part : kParts) canvas.Outline(Shape::Box(part, 9), theme::kNight, 9);
    for (const Rect& part : kParts) canvas.Fill(Shape::Box(part, 9), theme::kText);
    for (const float x : {34.0f, 52.0f, 68.0f}) canvas.Fill(Rect{x - 1, 66, 2, 16}, theme::kMuted);
}

// ---- rings

void UITutorialTapEffect::Update()
{
    constexpr float kRound = 1.2f; // seconds
    m_time = std::fmod(m_time + static_cast<float>(Clock::RealFrame()), kRound);
    const float share = m_time / kRound;
    GetObject().SetLocalScale(Vec3(0.35f + 0.65f * share));
    SetAlpha(std::round((1 - share) * 16) / 16);
}

void UITutorialTapEffect::Draw(Canvas& canvas, const Rect& area) const
{
    canvas.Outline(Shape::Oval(area.Grown(-8)), theme::kGold, 6);
    canvas.Outline(Shape::Oval(area.Grown(-30)), theme::kGold.WithAlpha(0.5f), 4);
}

// ---- corners

void GameTutorialRemindTween::StartTween(const Box& from, UIWidget& to)
{
    m_from = from;
    m_to = to;
    LateUpdate();
}

void GameTutorialRemindTween::LateUpdate()
{
    constexpr float kSeconds = 0.7f;
    if (!m_to) return GetObject().Destroy();
    m_time = std::min(m_time + static_cast<float>(Clock::RealFrame()), kSeconds);
    const Box to = BoundsOf(*m_to).Grown(10);
    const float linear = m_time / kSeconds, eased = EaseAt(Ease::OutQuad, linear);
    const Vec2 center = glm::mix(m_from.Center(), to.Center(), eased);
    const Vec2 half = glm::max(glm::mix(m_from.Size(), to.Size(), linear), Vec2(kLeast)) / 2.0f;
    const Vec2 edge = UIRoot::Above(GetObject())->ScreenBox().Size() / 2.0f; // no corner leaves the screen
    const Vec2 low = glm::clamp(center - half, -edge, edge), high = glm::clamp(center + half, -edge, edge);
    GetObject().SetLocalPosition(Vec3((low + high) / 2.0f, 0));
    SetSize(glm::round(high - low));
    SetAlpha(m_to->GetObject().IsActive() ? 1.0f : 0.0f);
}

void GameTutorialRemindTween::Draw(Canvas& canvas, const Rect& area) const
{
    constexpr float kArm = 34;
    Shape corners;
    for (const float x : {area.x, area.Right()})
        for (const float y : {area.y, area.Bottom()}) {
            const float right = x == area.x ? kArm : -kArm, down = y == area.y ? kArm : -kArm;
            corners.From({x + right, y}).To({x, y}).To({x, y + down});
        }
    canvas.Outline(corners, theme::kNight.WithAlpha(0.6f), 11);
    canvas.Outline(corners, theme::kGold, 6);
}

} // namespace kelmor
