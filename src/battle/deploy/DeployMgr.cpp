#include "battle/deploy/DeployMgr.h"

#include "battle/CombatObjMgr.h"
#include "battle/ai/ways/TargetMgr.h"
#include "battle/army/Commander.h"
#include "battle/deploy/DeployAbilities.h"
#include "battle/deploy/DeployWays.h"
#include "core/Lessons.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Geometry.h"
#include "engine/Input.h"
#include "engine/Renderer.h"
#include "engine/ui/UITouch.h"
#include "platform/Sound.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

namespace kelmor
{
namespace
{
constexpr Color kFree = Color::Hex(0xDDF0AC), kTaken = Color::Hex(0x9DBFE8), kAimed = Color::Hex(0xF4C869),
                kRefused = Color::Hex(0xE0604C), kHelped = Color::Hex(0xFFE9A8), kBlocked = Color::Hex(0xA79F8F);
constexpr float kLift = 1.6f;                      // how high a carried army is held
constexpr float kFollows = 0.05f, kGlides = 0.12f; // smoothing in seconds: behind the finger, and to another cell
constexpr float kReach = 4.6f;                     // radius round an army's centre in which a touch selects it

// Only an outline on the ground, so that it doesn't distract from the armies; filled while the cell is a target.
Renderer::Look LookOf(const Color& color)
{
    constexpr float kWide = DeployArea::kCell - 1, kEdge = 0.3f;
    if (color != kFree && color != kTaken && color != kBlocked)
        return {.form = Renderer::Form::Disc, .size = {kWide, 0, kWide}, .color = color};
    Renderer::Look edge{.form = Renderer::Form::Way, .size = {kEdge, 0, 0}, .color = color};
    constexpr int kPoints = 16;
    for (int i = 0; i <= kPoints; ++i) {
        const float turn = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / kPoints;
        edge.outline.push_back(Vec2(std::cos(turn), std::sin(turn)) * (kWide - kEdge) / 2.0f);
    }
    return edge;
}

// The point of the field below the finger, at the height of a fighter's chest.
std::optional<Vec3> FieldAt(Vec2 finger)
{
    constexpr float kChest = 1;
    const Camera* camera = Camera::Main();
    if (!camera) return std::nullopt;
    const Ray ray = camera->ScreenRay(finger);
    if (ray.direction.y >= -0.01f) return std::nullopt;
    return ray.At((kChest - ray.origin.y) / ray.direction.y) * Vec3(1, 0, 1);
}

// Whether the finger is on the body of a large model. It then hides the armies behind it.
bool IsOnBody(const Army& army, Vec2 finger)
{
    constexpr float kLarge = 4;
    const Vec3 size = Commander::SizeOf(army);
    const Ray ray = Camera::Main()->ScreenRay(finger);
    const Vec3 foot = army.Position(), flat = ray.direction * Vec3(1, 0, 1);
    const float length = glm::dot(flat, flat);
    if (size.y < kLarge || length <= 0) return false;
    const Vec3 nearest = ray.At(glm::dot(foot - ray.origin, flat) / length) - foot;
    return nearest.y > 0 && nearest.y < size.y && glm::length(nearest * Vec3(1, 0, 1)) < size.x / 2;
}

Army* ArmyAt(const Vec3& place, Vec2 finger)
{
    Army* nearest = nullptr;
    float least = kReach;
    for (Army* army : CombatObjMgr::GetAllArmies()) {
        const float away = IsOnBody(*army, finger) ? 0 : glm::distance(army->Position() * Vec3(1, 0, 1), place);
        if (!army->IsAlive() || army->IsHidden() || away >= least) continue;
        nearest = army;
        least = away;
    }
    return nearest;
}

bool CanDeployMove(const Army& army)
{
    return army.ICO_Team == proto::TEAM_FRIEND && DeployArea::IsInside(army.DeployCell()) &&
           (!DeployMgr::armySelectPreHandler || DeployMgr::armySelectPreHandler(army));
}
} // namespace

void DeployMgr::Show(bool isDeploying)
{
    if (s_current) s_current->GetObject().DestroyNow();
    if (isDeploying) s_current = Object::Make("DeployMgr").Add<DeployMgr>();
}

void DeployMgr::Created()
{
    On(Gestures::OnTouchStart(), &DeployMgr::Touch);
    On(Gestures::OnSwipe(), &DeployMgr::Drag);
    On(Gestures::OnTouchEnd(), &DeployMgr::TouchEnded);
    for (int x = 0; x < DeployArea::kColumns; ++x)
        for (int y = 0; y < DeployArea::kRows; ++y) {
            Object& tile = *m_tiles.emplace_back(Object::Make("cell", &GetObject()));
            tile.SetPosition(DeployArea::GridToWorld({x, y}) + kUp * 0.08f);
            tile.Add<Renderer>().castsShadow = false;
        }
    GetObject().Add<DeployWays>();
    GetObject().Add<DeployAbilities>();
    PaintCells();
}

// Puts down a dragged army and finishes all movements.
void DeployMgr::Destroyed()
{
    if (Engine::IsQuitting()) return;
    Release(!m_guest);
    for (const Glide& glide : m_glides)
        if (glide.army) glide.army->RelocateArmy(glide.army->Position(), glide.army->GetObject().LocalRotation());
}

// ---- touches

void DeployMgr::Touch(const Gesture& gesture)
{
    if (m_held) return;
    const auto place = FieldAt(gesture.position);
    Army* army = place ? ArmyAt(*place, gesture.position) : nullptr;
    if (army && CanDeployMove(*army)) {
        m_held = *army;
        m_heldBy = gesture.finger;
        m_origin = m_hovered = army->DeployCell();
        m_isAllowed = true;
        m_offset = army->Position() - *place;
    }
    SelectArmy(army);
}

void DeployMgr::Drag(const Gesture& gesture)
{
    if (gesture.finger != m_heldBy || gesture.fingers > 1 || m_guest) return; // two fingers don't drag an army
    const auto place = FieldAt(gesture.position);
    if (!m_held || !place) return;
    if (!m_isCarried && glm::distance(gesture.position, gesture.start) < UITouch::RollPixels()) return; // it may only lie there
    if (!std::exchange(m_isCarried, true)) {
        PlayUISound("deploy_lift");
        Lessons::Trigger(TutorialEventTrigger::CombatBeginMovingDeploy);
        GlideOf(*m_held);
        PaintCells();
    }
    m_finger = *place + m_offset;
    const DeployGridPosition cell = DeployArea::WorldToGrid(m_finger);
    const bool isAllowed = DeployArea::IsInside(cell) && !DeployArea::IsHeld(cell) && (!mayStandAt || mayStandAt(cell));
    Hover(isAllowed ? cell : m_origin, isAllowed);
}

void DeployMgr::Hover(DeployGridPosition cell, bool isAllowed)
{
    if (m_hovered == cell && m_isAllowed == isAllowed) return;
    m_held->SetPositionValid(isAllowed, kRefused);
    m_isAllowed = isAllowed;
    if (m_hovered != cell) {
        Exchange(m_hovered, m_origin); // as it was
        Exchange(m_origin, cell);
        m_hovered = cell;
    }
    PaintCells();
}

// The army stays with the finger that has lifted it, whatever else touches the screen meanwhile.
void DeployMgr::TouchEnded(const Gesture& gesture)
{
    if (gesture.finger == m_heldBy && !m_guest) Release(!Input::IsClearing());
}

bool DeployMgr::LetGo()
{
    if (s_current && s_current->Dragged()) return false;
    if (s_current) s_current->Release();
    return true;
}

void DeployMgr::Release(bool isDropped)
{
    m_isAllowed &= isDropped;
    if (!m_held) {
        m_guest.reset();
        return;
    }
    if (m_guest) {
        const Guest guest = *std::exchange(m_guest, {});
        m_held->SetPositionValid(true, kRefused);
        m_held = nullptr;
        m_isCarried = false;
        guest.landed(m_isAllowed ? std::optional(m_hovered) : std::nullopt);
        onPlaced();
        return PaintCells();
    }
    if (std::exchange(m_isCarried, false)) {
        const bool isPlaced = m_isAllowed;
        if (!isPlaced) Hover(m_origin, true);
        GlideOf(*m_held).lands = isPlaced;
        m_held = nullptr;
        onPlaced();
        if (m_hovered != m_origin) SelectArmy(nullptr); // hides the army's description to show the whole field
    }
    m_held = nullptr;
    PaintCells();
}

// ---- armies from the interface

void DeployMgr::Bring(Army& army, Guest guest)
{
    Release();
    SelectArmy(nullptr);
    m_held = army;
    m_guest = std::move(guest);
    m_isCarried = true;
    m_isAllowed = false;
    m_offset = Vec3(0);
    m_origin = m_hovered = army.DeployCell();
    PlayUISound("deploy_lift");
    GlideOf(army);
    PaintCells();
}

void DeployMgr::CarryTo(Vec2 finger)
{
    const auto place = FieldAt(finger);
    if (!m_held || !m_guest || !place) return;
    const bool isFirst = m_finger == Vec3(0);
    m_finger = *place;
    m_held->GetObject().SetPosition(m_finger + kUp * kLift);
    if (isFirst) GlideOf(*m_held).shown = m_finger;
    const DeployGridPosition cell = DeployArea::WorldToGrid(m_finger);
    const bool isAllowed = DeployArea::IsInside(cell) && !DeployArea::ObstacleAt(cell) && m_guest->mayLand(cell);
    if (cell == m_hovered && isAllowed == m_isAllowed) return;
    m_hovered = cell;
    m_isAllowed = isAllowed;
    m_held->SetPositionValid(isAllowed, kRefused);
    PaintCells();
}

void DeployMgr::Seat(Army& army, DeployGridPosition cell)
{
    MoveTo(army, cell);
    GlideOf(army).lands = true;
    PaintCells();
}

void DeployMgr::SelectArmy(Army* army)
{
    if (m_selected.Get() == army) return;
    m_selected = army ? Ref<Army>(*army) : Ref<Army>();
    onArmySelect(army);
    PaintCells();
}

// ---- from cell to cell

void DeployMgr::Exchange(DeployGridPosition one, DeployGridPosition other)
{
    if (one == other) return;
    Army *first = DeployArea::At(one), *second = DeployArea::At(other);
    DeployObstacle *below = DeployArea::ObstacleAt(one), *above = DeployArea::ObstacleAt(other);
    if (first) MoveTo(*first, other);
    if (second) {
        MoveTo(*second, one);
        GlideOf(*second).lands = true;
    }
    if (below) below->GetObject().SetPosition(DeployArea::GridToWorld(other));
    if (above) above->GetObject().SetPosition(DeployArea::GridToWorld(one));
}

DeployMgr::Glide& DeployMgr::GlideOf(Army& army)
{
    auto* known = FindIn(m_glides, &army, [](const Glide& glide) { return glide.army.Get(); });
    return known ? *known : m_glides.emplace_back(Glide{.army = army, .shown = army.Position()});
}

void DeployMgr::MoveTo(Army& army, DeployGridPosition cell)
{
    GlideOf(army);
    army.SetDeployCell(cell);
    army.GetObject().SetPosition(DeployArea::GridToWorld(cell));
}

void DeployMgr::LateUpdate()
{
    const auto seconds = static_cast<float>(Clock::Frame());
    std::erase_if(m_glides, [&](Glide& glide) {
        Army* army = glide.army.Get();
        if (!army) return true;
        const bool isCarried = army == Dragged();
        const Vec3 cell = army->Position(), to = isCarried ? m_finger + kUp * kLift : cell;
        glide.shown = Smooth(glide.shown, to, glide.speed, isCarried ? kFollows : kGlides, seconds);
        const bool hasArrived = !isCarried && glm::distance(glide.shown, cell) < 0.05f;
        const Quat turn = army->GetObject().LocalRotation();
        army->RelocateArmy(hasArrived ? cell : glide.shown, turn);
        if (hasArrived) {
            if (glide.lands) army->PlayDropFXs();
            return true;
        }
        if (army->MyCommander) army->MyCommander->GetObject().SetLocalPosition(glide.shown); // in the air, too
        army->GetObject().SetPosition(cell);
        return false;
    });
}

// ---- the ground

bool DeployMgr::IsAimed(const Army& army) const { return m_guest && m_isAllowed && m_guest->isAimed && m_guest->isAimed(army); }

void DeployMgr::PaintCells()
{
    const Army* shown = Dragged() ? Dragged() : Selected();
    const std::vector<DeployGridPosition> helped =
        shown ? DeployAbilities::CellsHelpedBy(*shown) : std::vector<DeployGridPosition>();
    for (int x = 0; x < DeployArea::kColumns; ++x)
        for (int y = 0; y < DeployArea::kRows; ++y) {
            const DeployGridPosition cell{x, y};
            const Army* army = DeployArea::At(cell);
            auto& look = *m_tiles[static_cast<std::size_t>(x * DeployArea::kRows + y)]->Get<Renderer>();
            const Color color = m_guest && cell == m_hovered   ? (m_isAllowed ? kAimed : kRefused)
                                : army && army == shown        ? (m_isAllowed || !Dragged() ? kAimed : kRefused)
                                : Contains(helped, cell)       ? kHelped
                                : army && IsAimed(*army)       ? kAimed
                                : army                         ? kTaken
                                : DeployArea::ObstacleAt(cell) ? kBlocked
                                                               : kFree;
            if (color != look.GetLook().color) look.SetLook(LookOf(color));
        }
}

} // namespace kelmor
