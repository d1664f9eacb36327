#include "battle/deploy/Deploying.h"

#include "assets/Effects.h"
#include "battle/CombatObjMgr.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/TargetMgr.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Renderer.h"
#include "platform/Sound.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace kelmor
{
namespace
{
constexpr Color kFree = Color::Hex(0xC4DD9A), kTaken = Color::Hex(0x9DBFE8), kAimed = Color::Hex(0xF4C869),
                kRefused = Color::Hex(0xE0604C), kWay = Color::Hex(0xF4ECDD);
constexpr float kDots = 2.2f; // apart

void Put(Army& army, DeployGridPosition cell)
{
    army.SetDeployCell(cell);
    army.GetObject().SetPosition(DeployArea::GridToWorld(cell));
}

// What lies on the ground below the finger.
std::optional<Vec3> GroundAt(Vec2 finger)
{
    const Camera* camera = Camera::Main();
    if (!camera) return std::nullopt;
    const Ray ray = camera->ScreenRay(finger);
    if (ray.direction.y >= -0.01f) return std::nullopt;
    return ray.At(-ray.origin.y / ray.direction.y);
}
} // namespace

// ---- the finger

void DeployMgr::Show(bool isDeploying)
{
    if (s_current) s_current->GetObject().DestroyNow();
    if (isDeploying) s_current = Object::Make("DeployMgr").Add<DeployMgr>();
}

void DeployMgr::Created()
{
    On(Gestures::OnTouchStart(), &DeployMgr::Touch);
    On(Gestures::OnSwipe(), &DeployMgr::Drag);
    On(Gestures::OnTouchEnd(), &DeployMgr::Release);
    for (int i = 0; i < DeployArea::kRows * DeployArea::kColumns; ++i) {
        Object& tile = *m_tiles.emplace_back(Object::Make("cell", &GetObject()));
        const Vec3 place = DeployArea::GridToWorld({i / DeployArea::kRows, i % DeployArea::kRows});
        tile.SetPosition(place + Vec3(0, 0.06f, 0));
        auto& look = tile.Add<Renderer>();
        look.castsShadow = false;
        look.SetLook({.form = Renderer::Form::Disc, .size = {DeployArea::kCell - 1, 0, DeployArea::kCell - 1}});
    }
    ShowWays();
}

void DeployMgr::Destroyed()
{
    if (!Engine::IsQuitting()) Release(); // whoever is in the air comes down
}

void DeployMgr::Touch(const Gesture& gesture)
{
    const auto ground = GroundAt(gesture.position);
    if (!ground || m_dragged) return;
    // His soldiers stand behind him: whoever touches them means him.
    const DeployGridPosition cell = DeployArea::WorldToGrid(*ground);
    Army* army = DeployArea::At(cell);
    if (!army) army = DeployArea::At({cell.x - 1, cell.y});
    if (!army) return;
    m_dragged = *army;
    m_origin = m_hovered = army->DeployCell();
    m_isInside = true;
    m_offset = army->Position() - *ground;
    PlayUISound("deploy_lift");
    ShowWays();
}

void DeployMgr::Drag(const Gesture& gesture)
{
    const auto ground = GroundAt(gesture.position);
    if (!m_dragged || !ground) return;
    const Vec3 place = *ground + m_offset;
    m_dragged->GetObject().SetPosition(place + Vec3(0, 0.8f, 0));
    const DeployGridPosition cell = DeployArea::WorldToGrid(place);
    m_isInside = DeployArea::IsInside(cell);
    Hover(m_isInside ? cell : m_origin);
}

void DeployMgr::Hover(DeployGridPosition cell)
{
    if (m_hovered == cell) return;
    if (m_partner) Put(*m_partner, m_hovered);
    m_dragged->SetDeployCell(m_origin);
    m_partner = nullptr;
    if (Army* other = DeployArea::At(cell); other && other != m_dragged.Get()) {
        m_partner = *other;
        Put(*other, m_origin);
    }
    m_dragged->SetDeployCell(cell);
    m_hovered = cell;
    ShowWays();
}

void DeployMgr::Release()
{
    if (!m_dragged) return;
    if (!m_isInside) Hover(m_origin);
    Put(*m_dragged, m_hovered);
    PlayEffect("fx_deploy", m_dragged->GetObject());
    PlayUISound("deploy_drop");
    m_dragged = m_partner = nullptr;
    m_isInside = true;
    ShowWays();
}

// ---- what one sees of it

void DeployMgr::Paint(DeployGridPosition cell, const Color& color)
{
    auto& look = *m_tiles[static_cast<std::size_t>(cell.x * DeployArea::kRows + cell.y)]->Get<Renderer>();
    Renderer::Look painted = look.GetLook();
    painted.color = color;
    look.SetLook(painted);
}

Object& DeployMgr::Dot()
{
    if (m_usedDots == m_dots.size()) {
        Object& dot = *m_dots.emplace_back(Object::Make("dot", &GetObject()));
        auto& look = dot.Add<Renderer>();
        look.castsShadow = false;
        look.SetLook({.form = Renderer::Form::Disc, .size = {0.8f, 0, 0.8f}, .color = kWay});
    }
    Object& dot = *m_dots[m_usedDots++];
    dot.SetActive(true);
    return dot;
}

// Whom everybody will meet, as a row of dots.
void DeployMgr::ShowWays()
{
    for (int x = 0; x < DeployArea::kColumns; ++x)
        for (int y = 0; y < DeployArea::kRows; ++y) {
            const bool isAimed = m_dragged && m_hovered == DeployGridPosition{x, y};
            Paint({x, y}, isAimed ? (m_isInside ? kAimed : kRefused) : DeployArea::At({x, y}) ? kTaken : kFree);
        }
    m_usedDots = 0;
    for (Army* army : CombatObjMgr::GetAllArmies()) {
        if (army->ICO_Team != proto::TEAM_FRIEND) continue;
        const ArmyAI* mind = CombatObjMgr::GetAI(army->ICO_Id);
        const TargetInfo* pair = mind ? TargetMgr::GetDeployTargetFor(*mind) : nullptr;
        if (!pair) continue;
        const Vec3 from = DeployArea::GridToWorld(army->DeployCell()), way = pair->Target->Position() - from;
        const float length = glm::length(way);
        for (float at = 4; at < length - 4; at += kDots) Dot().SetPosition(from + way * (at / length) + Vec3(0, 0.09f, 0));
    }
    for (std::size_t i = m_usedDots; i < m_dots.size(); ++i) m_dots[i]->SetActive(false);
}

} // namespace kelmor
