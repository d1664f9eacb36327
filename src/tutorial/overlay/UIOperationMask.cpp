#include "tutorial/overlay/UIOperationMask.h"

#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Template.h"
#include "engine/ui/UISilentTap.h"

#include <cmath>

namespace kelmor
{
namespace
{
using ArrowType = TutorialOverlay::ArrowType;
constexpr float kEverywhere = 1e4f; // units
constexpr float kMiss = 40;         // the same; how far a thumb misses

void Enclose(const Box& inner, const Box& outer, const std::vector<Ref<UIMaskEdge>>& sides)
{
    sides[0]->area = {outer.left, inner.top, outer.right, outer.top};
    sides[1]->area = {outer.left, outer.bottom, outer.right, inner.bottom};
    sides[2]->area = {outer.left, inner.bottom, inner.left, inner.top};
    sides[3]->area = {inner.right, inner.bottom, outer.right, inner.top};
}
} // namespace

UIMaskEdge::UIMaskEdge()
{
    SetSize(Vec2(0));
    SetTouchable(true);
}

void GameMaskTutorialCollider::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Tap); }
void GameMaskTutorialCollider::Created() { GetObject().GetOrAdd<UISilentTap>(); }

void UIOperationMask::Describe(Type<Self>& type) { type.Parts<&Self::rim>(); }

void UIOperationMask::Created()
{
    for (int i = 0; i < 4; ++i) {
        m_edges.emplace_back(Object::Make("edge", &GetObject()).Add<UIMaskEdge>());
        m_sides.emplace_back(Object::Make("side", &GetObject()).Add<GameMaskTutorialCollider>());
    }
    m_arrow = MakeArrow(GetObject());
    SetHole(m_hole);
}

void UIOperationMask::SetHole(const Box& hole)
{
    m_hole = hole;
    const Box near = HasHole() ? hole.Grown(kMiss) : hole;
    Enclose(hole, near, m_edges);
    Enclose(near, Box::Around(Vec2(0), Vec2(2 * kEverywhere)), m_sides);
    rim->GetObject().SetActive(HasHole());
    if (m_arrow) m_arrow->SetActive(HasHole() && m_type != ArrowType::None);
    if (!HasHole()) return;
    rim->SetSize(hole.Size());
    rim->GetObject().SetLocalPosition(Vec3(hole.Center(), 0));
    if (m_arrow) PlaceArrow(*m_arrow, hole, m_type);
}

void UIOperationMask::SetArrow(ArrowType type)
{
    m_type = type;
    SetHole(m_hole);
}

void UIOperationMask::Update()
{
    m_breath += static_cast<float>(Clock::RealFrame());
    // In steps, because smaller changes are invisible.
    rim->SetAlpha(std::round((0.75f + 0.25f * std::cos(m_breath * 4)) * 16) / 16);
}

// ---- arrows

Object* MakeArrow(Object& parent)
{
    const TemplatePtr arrow = FindTemplate("Game/hud_guide");
    return arrow ? &arrow->Copy(&parent) : nullptr;
}

void PlaceArrow(Object& arrow, const Box& target, ArrowType type, float away)
{
    constexpr float kOverlap = 34; // the template's arrow hovers that much higher
    struct Side
    {
        Vec2 towards; // from the centre to the arrow
        float turn;
    };
    const Side side = type == ArrowType::Up      ? Side{{0, -1}, 180}
                      : type == ArrowType::Left  ? Side{{1, 0}, -90}
                      : type == ArrowType::Right ? Side{{-1, 0}, 90}
                                                 : Side{{0, 1}, 0};
    arrow.SetLocalPosition(Vec3(target.Center() + side.towards * (target.Size() / 2.0f + Vec2(away - kOverlap)), 0));
    arrow.SetLocalRotation(TurnAbout(Vec3(0, 0, 1), side.turn));
}

} // namespace kelmor
