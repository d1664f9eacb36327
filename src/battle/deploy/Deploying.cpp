#include "battle/deploy/Deploying.h"

#include "assets/Effects.h"
#include "battle/CombatObjMgr.h"
#include "battle/ai/ArmyAI.h"
#include "battle/flow/CreateArmy.h"
#include "collection/heroes/HeroMgr.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Renderer.h"
#include "platform/Sound.h"
#include "player/PlayerMgr.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr Color kFree = Color::Hex(0xC4DD9A), kTaken = Color::Hex(0x9DBFE8), kAimed = Color::Hex(0xF4C869),
                kRefused = Color::Hex(0xE0604C), kWay = Color::Hex(0xF4ECDD);
constexpr float kDots = 2.2f; // apart

HeroMgr* Heroes()
{
    Player* player = PlayerMgr::GetLocalPlayer();
    return player ? &player->Get<HeroMgr>() : nullptr;
}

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

// ---- the cells

Vec3 DeployArea::GridToWorld(DeployGridPosition cell) { return PlaceOf(TEAM_FRIEND, cell.y, cell.x); }

DeployGridPosition DeployArea::WorldToGrid(const Vec3& place)
{
    const Vec3 from = place - GridToWorld({});
    const Vec3 column = GridToWorld({.x = 1}) - GridToWorld({}), row = GridToWorld({.y = 1}) - GridToWorld({});
    const auto steps = [&](const Vec3& along) {
        return static_cast<int>(std::nearbyint(glm::dot(from, along) / glm::dot(along, along)));
    };
    return {steps(column), steps(row)};
}

bool DeployArea::IsInside(DeployGridPosition cell) { return cell.x >= 0 && cell.x < kColumns && cell.y >= 0 && cell.y < kRows; }

Army* DeployArea::At(DeployGridPosition cell)
{
    for (Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == TEAM_FRIEND && army->DeployCell() == cell) return army;
    return nullptr;
}

DeployGridPosition DeployArea::FindCell(const Hero& hero)
{
    if (HeroMgr* heroes = Heroes())
        if (const BattleTeamSettings* team =
                heroes->FindTeam(heroes->CurrentBattleTeamType, heroes->CurrentBattleTeamSecondaryType))
            if (const auto* known = team->Find(hero.Id());
                known && known->hasValidPos && IsInside(known->deployPos) && !At(known->deployPos))
                return known->deployPos;
    const HeroDef* def = HeroTables::GetDef(hero.Id());
    const bool isBehind = def && (def->type == UnitType::ARCHER || def->type == UnitType::TOWER);
    for (const int column : isBehind ? std::array{1, 2, 0} : std::array{0, 1, 2})
        for (int away = 0; away <= kRows / 2; ++away)
            for (const int row : {kRows / 2 - away, kRows / 2 + away})
                if (!At({column, row})) return {column, row};
    return {};
}

void DeployArea::Save()
{
    HeroMgr* heroes = Heroes();
    if (!heroes || heroes->CurrentBattleTeamType == BattleTeam_None) return;
    const BattleTeamType type = heroes->CurrentBattleTeamType;
    const std::string secondary = heroes->CurrentBattleTeamSecondaryType;
    for (const Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == TEAM_FRIEND)
            heroes->UpdateTeamDeploySettings(type, army->ICO_HeroId(), army->DeployCell(), secondary);
    heroes->SaveTeamDeploySettings(type, secondary);
}

// ---- the finger

void DeployMgr::Begin()
{
    Finish();
    s_current = Object::Make("DeployMgr").Add<DeployMgr>();
}

void DeployMgr::Finish()
{
    if (s_current) s_current->GetObject().DestroyNow();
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
        if (army->ICO_Team != TEAM_FRIEND) continue;
        const ICombatObject* enemy = ArmyAI::FirstTarget(*army);
        if (!enemy) continue;
        const Vec3 from = DeployArea::GridToWorld(army->DeployCell()), way = enemy->ICO_Position() - from;
        const float length = glm::length(way);
        for (float at = 4; at < length - 4; at += kDots) Dot().SetPosition(from + way * (at / length) + Vec3(0, 0.09f, 0));
    }
    for (std::size_t i = m_usedDots; i < m_dots.size(); ++i) m_dots[i]->SetActive(false);
}

} // namespace kelmor
