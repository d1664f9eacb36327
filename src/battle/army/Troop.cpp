#include "battle/army/Troop.h"

#include "assets/characters/CharacterLoader.h"
#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatTimebase.h"
#include "battle/abilities/AbilityEffects.h"
#include "battle/army/Army.h"
#include "battle/army/ArmySounds.h"
#include "battle/army/SoldierAnimEvents.h"
#include "battle/army/TeamColor.h"
#include "collection/heroes/HeroTables.h"
#include "config/SceneTools.h"
#include "config/Session.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Log.h"
#include "engine/Random.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/trigonometric.hpp>

namespace kelmor
{
using namespace proto;

namespace
{
struct State
{
    std::vector<Soldier> row;
    std::vector<Troop*> troops; // in the order of their rows
    int draws = 0, lastId = 0;
};
Session<State> s;
const BattleWork s_work{BattleStep::Soldiers, &Troop::UpdateAll};

// Visual effects use random numbers of their own, so that a seeded battle has the same result with and without a window.
float Draw(float from, float to) { return from + (to - from) * Chance(++s->draws, 7); }
std::size_t DrawPlace(std::size_t count)
{
    return std::min(static_cast<std::size_t>(Draw(0, static_cast<float>(count))), count - 1);
}

const Name kMoveStart{"MoveStart"}, kAttack{"AttackDefault"}, kDie{"Die"}, kVictory{"Victory"}, kThrow{"Throw"},
    kThrowDown{"ThrowDown"};

Name FlagOf(SoldierState state)
{
    static const Name kMove{"Move"}, kStun{"Stun"}, kTurtle{"Turtle"};
    return state == SoldierState::Move     ? kMove
           : state == SoldierState::Stun   ? kStun
           : state == SoldierState::Turtle ? kTurtle
                                           : Name();
}

constexpr float kNear = 0.2f;                     // squared distance at which a soldier has arrived
constexpr float kTurnSpeed = 360, kTurnsFrom = 5; // degrees a second; degrees
constexpr float kStrikes = 1;                     // seconds: a blow without a clip

Object* ModelOf(const Soldier& soldier)
{
    return soldier.body && !soldier.body->Children().empty() ? soldier.body->Children().front() : nullptr;
}

void ShowShadow(const Soldier& soldier, bool isShown)
{
    const Object* model = ModelOf(soldier);
    if (Object* shadow = model ? model->Child(CharacterDef::BLOB_SHADOW_OBJECT_NAME) : nullptr) shadow->SetActive(isShown);
}

float Between(float from, float to) { return std::remainder(to - from, 360.0f); } // angles
} // namespace

struct Troop::Around
{
    Vec3 center;
    float ground, speed;
    float seconds, battleSeconds;
    bool isPaused, strikesByOrder;
    const ICombatObject* target;
};

std::span<Soldier> Troop::Row() const { return std::span(s->row).subspan(m_begin, static_cast<std::size_t>(m_size)); }

// ---- coming and going

void Troop::Muster(Army& army, int capacity, std::string model, std::string_view ability)
{
    m_army = army;
    m_model = std::move(model);
    m_ability = ability.empty() ? nullptr : &AbilityData::GetAbilityData(ability);
    const bool isInverted = army.ICO_Team == TEAM_FRIEND && !Battle::Current().isDefence; // defenders stand like enemies
    formation = AttackFormationMgr::CreateFormation(army.UnitType(), isInverted);
    if (capacity > formation.MaxLocations())
        LogWarning("Create Army:  troop count ({}) exceeds formation size ({})... clamping", capacity,
                   formation.MaxLocations());
    m_maxSoldiers = std::min(capacity, formation.MaxLocations());
    const float share =
        static_cast<float>(army.ICO_Stats.CurrentHp()) / static_cast<float>(std::max(army.ICO_Stats.MaxHp(), 1));
    m_size = m_standing = static_cast<int>(std::nearbyint(share * static_cast<float>(m_maxSoldiers)));
    m_begin = s->row.size();
    s->row.resize(m_begin + static_cast<std::size_t>(m_size));
    s->troops.push_back(this);
    for (Soldier& soldier : Row()) soldier.id = ++s->lastId;
    Relocate(army.GetObject().LocalRotation());
}

void Troop::Disband()
{
    if (!s.IsMade() || !std::erase(s->troops, this)) return;
    for (Soldier& soldier : Row()) Release(soldier);
    const auto begin = s->row.begin() + static_cast<std::ptrdiff_t>(m_begin);
    s->row.erase(begin, begin + m_size);
    for (Troop* troop : s->troops)
        if (troop->m_begin > m_begin) troop->m_begin -= static_cast<std::size_t>(m_size);
    m_size = m_standing = 0;
}

void Troop::Dye(Object& model, Team team)
{
    CharacterDef::SetDyeColor(model, team == TEAM_FRIEND ? CharacterDef::PLAYER_TROOP_COLOR : CharacterDef::ENEMY_TROOP_COLOR);
    SetTeamColor(model, team);
}

// Once the first body is loaded, the others can be created at once. If the model can't be loaded, the hero's own soldiers are
// shown.
void Troop::ShowBodies()
{
    if (m_model.empty() || m_size == 0) return;
    const auto show = [army = m_army](const Ref<Object>& first, bool) {
        if (!first) {
            const HeroDef* def = army && !CharacterDef::UseGiaFallback() ? HeroTables::GetDef(army->GetHero().Id()) : nullptr;
            if (def && army->Soldiers.m_model != def->SoldierPrefab) {
                army->Soldiers.m_model = def->SoldierPrefab;
                army->Soldiers.ShowBodies();
            }
            return;
        }
        if (!army) return CharacterDef::Unload(*first);
        Troop& self = army->Soldiers;
        Ref<Object> next = first;
        for (Soldier& soldier : self.Row()) {
            if (soldier.state == SoldierState::Gone) continue;
            if (!next) next = CharacterDef::Load(self.m_model, LoadType::Combat, {}, CharacterDef::UseGiaFallback());
            if (next) self.SetBody(soldier, *std::exchange(next, nullptr));
        }
        if (next) CharacterDef::Unload(*next);
    };
    CharacterLoader::BeginLoad(m_model, LoadType::Combat, show, {.giaFallback = CharacterDef::UseGiaFallback()});
}

void Troop::SetBody(Soldier& soldier, Object& model)
{
    Object& body = Object::Make("Soldier");
    body.SetLayer(m_army->GetObject().Layer());
    const Vec3 size = model.LocalScale();
    model.SetParent(&body, Keep::Nothing);
    model.SetLocalScale(size);
    model.SetLayerOfTree(body.Layer());
    model.GetOrAdd<SoldierAnimEvents>().ISoldier = nullptr;
    Dye(model, m_army->ICO_Team);
    soldier.body = body;
    soldier.animator = AnimatorProxy(model);
    Show(soldier);
    Enter(soldier, soldier.state);
}

void Troop::Release(Soldier& soldier)
{
    soldier.state = SoldierState::Gone;
    if (!soldier.body) return;
    soldier.animator.SetSpeed(1);
    soldier.death.Restore();
    ShowShadow(soldier, true);
    if (Object* model = ModelOf(soldier)) CharacterDef::Unload(*model);
    soldier.body->Destroy();
    soldier.body = nullptr;
}

void Troop::Relocate(const Quat& rotation)
{
    const Vec3 ahead = rotation * kForward;
    for (Soldier& soldier : Standing()) {
        soldier.node =
            static_cast<std::int16_t>(formation.GetMyNode(soldier.node, formation.GetPreferredDirection(soldier.node)));
        if (soldier.node != AttackFormation::kNoNode) soldier.place = m_army->Position() + formation.Offset(soldier.node);
        soldier.facing = soldier.wanted = glm::degrees(std::atan2(ahead.x, ahead.z));
        Show(soldier);
    }
}

// ---- requests

void Troop::Begin(SoldierState state)
{
    for (Soldier& soldier : Standing()) Enter(soldier, state);
}

void Troop::EnableAbility(float speedRatio)
{
    m_speedRatio = speedRatio;
    for (Soldier& soldier : Standing()) soldier.mayStrike = true;
}

void Troop::Die()
{
    m_isDead = true;
    while (m_throws.empty() && m_standing > 0) Kill(static_cast<std::size_t>(m_standing) - 1);
}

void Troop::AdjustCount(const Loss& loss)
{
    if (!m_army || m_standing == 0) return;
    const ArmyStats& stats = m_army->ICO_Stats;
    const float share = static_cast<float>(stats.CurrentHp()) / static_cast<float>(std::max(stats.MaxHp(), 1));
    const int count = m_standing - static_cast<int>(share * static_cast<float>(m_maxSoldiers));
    if (count < 1) return;
    if (!CharacterDef::UseGiaFallback() && (loss.throws >= AD_ThrowUp || loss.isFromSide))
        return BeginThrow(loss.throws >= AD_ThrowUp ? loss.throws : AD_ThrowForward, count, loss);
    ArmySounds::Fall(*m_army, count);
    for (int i = 0; i < count; ++i) { // fighting soldiers first
        std::vector<std::size_t> fighting;
        for (std::size_t place = 0; place < static_cast<std::size_t>(m_standing); ++place)
            if (formation.IsCombatActive(Row()[place].node)) fighting.push_back(place);
        Kill(fighting.empty() ? DrawPlace(static_cast<std::size_t>(m_standing)) : fighting[DrawPlace(fighting.size())]);
    }
}

Soldier& Troop::Fall(std::size_t place)
{
    const std::span<Soldier> row = Row();
    const auto last = static_cast<std::size_t>(--m_standing);
    std::swap(row[place], row[last]);
    return row[last];
}

void Troop::Kill(std::size_t place) { Enter(Fall(place), SoldierState::Death); }

// ---- asked by others

std::vector<Ref<Object>> Troop::Bodies() const
{
    std::vector<Ref<Object>> bodies;
    for (const Soldier& soldier : Standing())
        if (soldier.body) bodies.push_back(soldier.body);
    return bodies;
}

std::optional<Vec3> Troop::TargetPoint() const
{
    const std::span<Soldier> standing = Standing();
    if (standing.empty()) return {};
    const std::size_t from = DrawPlace(standing.size());
    const Soldier* target = &standing[from];
    for (std::size_t i = 0; i < standing.size(); ++i) {
        const Soldier& next = standing[(from + i) % standing.size()];
        if (!formation.IsCombatActive(next.node)) continue;
        target = &next;
        break;
    }
    return target->place + kUp;
}

void Troop::Execute(const Object& model)
{
    for (const Troop* troop : s->troops)
        for (const Soldier& soldier : troop->Standing()) {
            if (soldier.body != model.Parent()) continue;
            if (!troop->m_ability || !troop->m_army) return;
            if (ICombatObject* target = troop->m_army->AbilityTarget.Get()) {
                const Object* launch = KUtility::FindChild(*soldier.body, "ACH_Projectile");
                AbilityEffects::ShowSoldierShot(*troop->m_ability, launch ? launch->Position() : soldier.place + kUp, *target);
            }
            return ArmySounds::Play(*troop->m_army, troop->m_ability->FXPack->ExecuteSound);
        }
}

// ---- each frame

void Troop::UpdateAll()
{
    for (Troop* troop : s->troops)
        if (troop->m_army) troop->Update();
}

void Troop::Update()
{
    const Vec3 center = m_army->Position();
    const Around around{.center = center,
                        .ground = KUtility::SampleTerrainHeight(center),
                        .speed = m_army->ArmySpeed(),
                        .seconds = static_cast<float>(Clock::Frame()),
                        .battleSeconds = CombatTimebase::DeltaTime(),
                        .isPaused = CombatTimebase::CombatPaused(),
                        .strikesByOrder = m_army->UnitType() == ARCHER,
                        .target = m_army->AbilityTarget.Get()};
    UpdateThrows(around.battleSeconds);
    const std::span<Soldier> row = Row();
    for (std::size_t i = 0; i < row.size(); ++i)
        i < static_cast<std::size_t>(m_standing) ? Step(row[i], around) : StepFallen(row[i]);
}

void Troop::Step(Soldier& soldier, const Around& around)
{
    if (soldier.isTurning) Turn(soldier, around.seconds);
    if (soldier.nodeLeft > 0) soldier.nodeLeft -= around.battleSeconds;
    switch (soldier.state) {
    case SoldierState::Idle: {
        soldier.wait -= around.seconds;
        const bool mayStrike = around.strikesByOrder ? soldier.mayStrike : formation.IsCombatActive(soldier.node);
        if (soldier.wait <= 0 && m_ability && mayStrike) {
            Enter(soldier, SoldierState::Attack);
            if (around.target) Face(soldier, around.target->ICO_Position() - soldier.place);
            break;
        }
        const Vec3 way = FormationPlace(soldier, around.center) - soldier.place;
        if (way.x * way.x + way.z * way.z > kNear) Enter(soldier, SoldierState::Move);
        break;
    }
    case SoldierState::Move:
        StepMove(soldier, around);
        break;
    case SoldierState::Attack: {
        soldier.wait += around.isPaused ? 0 : around.seconds;
        const bool plays = std::ranges::any_of(kAttackStates, [&](Name state) { return soldier.animator.IsState(state); });
        const bool isOver = soldier.isSeen ? !plays : soldier.wait * m_speedRatio > kStrikes;
        soldier.isSeen |= plays;
        if (!isOver) break;
        Enter(soldier, SoldierState::Idle);
        soldier.wait = Draw(0.2f, 0.5f);
        break;
    }
    case SoldierState::Victory:
        if ((soldier.wait -= around.seconds) > 0) break;
        soldier.animator.SetTrigger(kVictory);
        soldier.state = SoldierState::Cheering;
        break;
    default:
        break;
    }
    const float pace = soldier.state == SoldierState::Attack ? AnimatorSpeedControl::OfAbility(m_speedRatio)
                       : soldier.state == SoldierState::Move
                           ? soldier.speed * m_army->StepRate() / AnimatorSpeedControl::kNominalMoveSpeed
                           : 1;
    soldier.animator.SetSpeed(around.isPaused ? AnimatorSpeedControl::kPaused : std::max(std::round(pace * 8), 1.0f) / 8);
}

Vec3 Troop::FormationPlace(Soldier& soldier, const Vec3& center)
{
    if (soldier.node == AttackFormation::kNoNode || soldier.nodeLeft <= 0) {
        soldier.node =
            static_cast<std::int16_t>(formation.GetMyNode(soldier.node, formation.GetPreferredDirection(soldier.node)));
        soldier.nodeLeft = Draw(0.1f, 0.6f);
    }
    return soldier.node == AttackFormation::kNoNode ? soldier.place : center + formation.Offset(soldier.node);
}

// Each soldier walks at a slightly different, changing speed.
void Troop::StepMove(Soldier& soldier, const Around& around)
{
    Vec3 way = FormationPlace(soldier, around.center) - soldier.place;
    way.y = 0;
    const float squared = glm::dot(way, way);
    if ((soldier.lagLeft -= around.battleSeconds) <= 0) {
        if (soldier.lag > 0) {
            soldier.lag *= Draw(-0.3f, -0.1f);
            soldier.damp = 0.3f;
        } else {
            soldier.lag = Draw(0.1f, 0.4f);
            soldier.lagTime = Draw(0.9f, 1.7f);
            soldier.damp = Draw(0.1f, 0.3f);
        }
        soldier.lagLeft = soldier.lagTime;
    }
    soldier.speed = Smooth(soldier.speed, around.speed * (1 - soldier.lag), soldier.speedChange, soldier.damp, around.seconds);
    const Vec3 next = MoveTowards(soldier.place, soldier.place + way, soldier.speed * around.battleSeconds);
    if (next != soldier.place) {
        soldier.place = {next.x, around.ground, next.z};
        if (soldier.body) soldier.body->SetLocalPosition(soldier.place);
    }
    if (squared > 0) Face(soldier, way);
    if (squared <= kNear) Enter(soldier, SoldierState::Idle);
}

void Troop::StepFallen(Soldier& soldier)
{
    if (soldier.state == SoldierState::Death && (!soldier.body || soldier.death.IsComplete())) Release(soldier);
}

void Troop::Enter(Soldier& soldier, SoldierState state)
{
    const AnimatorProxy& animator = soldier.animator;
    if (const Name flag = FlagOf(soldier.state); flag && state != soldier.state) animator.SetBool(flag, false);
    const bool isThrown = std::exchange(soldier.state, state) == SoldierState::Throw;
    if (const Name flag = FlagOf(state)) animator.SetBool(flag, true);
    soldier.wait = 0;
    soldier.isSeen = false;
    if (state == SoldierState::Throw || state == SoldierState::Death) {
        ShowShadow(soldier, false);
        if (Object* model = ModelOf(soldier)) ClearTeamColor(*model);
    }
    switch (state) {
    case SoldierState::Move:
        animator.SetTrigger(kMoveStart);
        soldier.lag = Draw(0.1f, 0.4f);
        soldier.damp = Draw(0.1f, 0.3f);
        soldier.lagLeft = soldier.lagTime = Draw(0.9f, 1.7f);
        soldier.speed = soldier.speedChange = 0;
        return;
    case SoldierState::Attack:
        soldier.mayStrike = false;
        ArmySounds::Play(*m_army, m_ability->FXPack->CastSound);
        return animator.SetTrigger(kAttack);
    case SoldierState::Victory:
        soldier.wait = Draw(0, 1);
        Face(soldier, Battlefield::GetMarchDirection(m_army->ICO_Team));
        return;
    case SoldierState::Throw:
        return animator.SetTrigger(kThrow);
    case SoldierState::Death:
        formation.ReleaseNode(std::exchange(soldier.node, std::int16_t{AttackFormation::kNoNode}));
        animator.SetTrigger(isThrown ? kThrowDown : kDie);
        if (Object* model = ModelOf(soldier)) {
            soldier.death = DeathFx::OfSoldier(*model);
            soldier.death.Start();
        }
        return;
    default:
        return;
    }
}

// ---- how they look about

void Troop::Show(const Soldier& soldier)
{
    if (!soldier.body) return;
    soldier.body->SetLocalPosition(soldier.place);
    soldier.body->SetLocalRotation(TurnAbout(kUp, soldier.facing));
}

void Troop::Face(Soldier& soldier, const Vec3& direction)
{
    if (direction.x == 0 && direction.z == 0) return;
    soldier.wanted = glm::degrees(std::atan2(direction.x, direction.z));
    soldier.isTurning |= std::abs(Between(soldier.facing, soldier.wanted)) > kTurnsFrom;
}

void Troop::Turn(Soldier& soldier, float seconds)
{
    const float rest = Between(soldier.facing, soldier.wanted), step = kTurnSpeed * seconds;
    soldier.facing += std::clamp(rest, -step, step);
    soldier.isTurning = std::abs(rest) > kTurnsFrom;
    if (soldier.body) soldier.body->SetLocalRotation(TurnAbout(kUp, soldier.facing));
}

} // namespace kelmor
