#include "battle/army/Commander.h"

#include "assets/Effects.h"
#include "assets/characters/CharacterDef.h"
#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatTimebase.h"
#include "battle/Modes.h"
#include "battle/abilities/AbilityEffects.h"
#include "battle/army/Army.h"
#include "battle/army/ArmySounds.h"
#include "battle/army/HideFx.h"
#include "battle/army/SoldierAnimEvents.h"
#include "battle/army/TeamColor.h"
#include "collection/heroes/HeroTables.h"
#include "config/SceneTools.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Geometry.h"
#include "engine/Log.h"
#include "engine/Random.h"

#include <algorithm>
#include <array>

namespace kelmor
{
namespace
{
// Triggers of the models, and states in which they can be.
const Name kMoveStart{"MoveStart"}, kAttack{"AttackDefault"}, kAbility{"Ability01"}, kTakeHit{"TakeHit"}, kDie{"Die"},
    kVictory{"Victory"}, kLocomotion{"Locomotion"};
const std::array<Name, 7> kOtherStates{"Locomotion", "Idle", "Ability01", "Die", "Victory", "Trans-Victory", "Stun"};

// For the usual clips: the times of the hit and of the end, in seconds.
struct Moves
{
    float execute, end;
};
constexpr Moves kBlow{0.5f, 1}, kCast{0.8f, 1.5f};
constexpr float kWarning = 0.6f; // the animation speed of enemies before an active ability: the player has time to react

constexpr float kFollows = 0.1f;                  // seconds of delay behind the army
constexpr float kTurnSpeed = 360, kTurnsFrom = 2; // degrees a second; degrees
constexpr float kWatchdog = 3, kCheers = 0.5f;    // seconds; the last at most

std::vector<HideFXs*> HidingOf(const Ref<Object>& body)
{
    return body ? body->GetAllBelow<HideFXs>(true) : std::vector<HideFXs*>();
}

Vec3 OnGround(const Vec3& place) { return {place.x, KUtility::SampleTerrainHeight(place), place.z}; }

Name PlayedOf(const AnimatorProxy& animator, std::span<const Name> states)
{
    const auto* played = FindIn(states, [&](Name state) { return animator.IsState(state); });
    return played ? *played : Name();
}
} // namespace

Commander& Commander::Create(Army& army)
{
    Object& object = Object::Make("Commander");
    object.SetLayer(army.GetObject().Layer());
    auto& self = object.Add<Commander>();
    self.m_army = army;
    self.SetLocation(army.Position(), army.GetObject().Rotation());
    self.Enter(State::Idle);
    return self;
}

// ---- the model

static float ScaleOfMode()
{
    const BattleModeRow* mode = Battle::Current().mode;
    return mode ? mode->heroScale : 1;
}

// The sheet contains the sizes on a viewer's stage.
Vec3 Commander::SizeOf(const Army& army)
{
    const Hero& hero = army.GetHero();
    const HeroDef* def = HeroTables::GetDef(hero.Id());
    const std::string model = def ? HeroTables::GetModel(*def, hero.info.star, hero.SkinSlot()) : std::string();
    const CharacterDef::Info& info = CharacterDef::GetInfo(model);
    return Vec3(info.boundsX, info.boundsY, info.boundsZ) * (info.combatScale / info.viewerScale * ScaleOfMode());
}

void Commander::SetBody(Object& model)
{
    const Vec3 size = model.LocalScale();
    model.SetParent(&GetObject(), Keep::Nothing);
    model.SetLocalScale(size * ScaleOfMode());
    model.SetLayerOfTree(GetObject().Layer());
    model.GetOrAdd<SoldierAnimEvents>().ISoldier = *this;
    m_body = model;
    constexpr std::array<const char*, PointCount> kNames{"ACH_Projectile", "ACH_Target"};
    for (std::size_t i = 0; i < PointCount; ++i) m_points[i] = KUtility::FindChild(model, kNames[i]);
    const float ratio = m_speed.AbilitySpeedRatio;
    m_animator = AnimatorProxy(model);
    m_speed = AnimatorSpeedControl(m_animator);
    m_speed.AbilitySpeedRatio = ratio;
    Act();
}

Vec3 Commander::PlaceOf(Point point) const { return m_points[point] ? m_points[point]->Position() : GetObject().Position(); }

AbilityPoints Commander::Points() const
{
    if (m_body) return {PlaceOf(Launch), PlaceOf(Target), m_body, true};
    const Vec3 center = m_army->ICO_Center();
    return {center, center, nullptr, true};
}

void Commander::ShowParts(bool areShown) const
{
    for (const char* name : {CharacterDef::BLOB_SHADOW_OBJECT_NAME, CharacterDef::LEADER_MARK_OBJECT_NAME})
        if (Object* part = m_body ? m_body->Child(name) : nullptr) part->SetActive(areShown);
}

void Commander::DestroyCommander()
{
    if (m_body) {
        ShowParts(true);
        m_hit.Restore();
        m_death.Restore();
        if (auto* events = m_body->Get<SoldierAnimEvents>()) events->ISoldier = nullptr;
        m_animator.SetSpeed(1);
        CharacterDef::Unload(*m_body);
        m_body = nullptr;
    }
    GetObject().Destroy();
}

void Commander::Destroyed()
{
    if (!Engine::IsQuitting() && m_body) DestroyCommander();
}

void Commander::SetLocation(const Vec3& position, const Quat& rotation)
{
    m_velocity = Vec3(0);
    GetObject().SetLocalPosition(OnGround(position));
    GetObject().SetLocalRotation(rotation);
}

// ---- requests

void Commander::GoState(State state)
{
    Enter(state);
    m_queued = State::None;
}

void Commander::EnabledMove(float speed)
{
    m_speed.SetMoveSpeed(speed * m_army->StepRate());
    if (m_state == State::Idle)
        GoState(State::Move);
    else if (m_state != State::Move)
        m_queued = State::Move;
}

void Commander::StartDefaultAbility(float speedRatio)
{
    m_speed.AbilitySpeedRatio = speedRatio;
    if (m_state == State::Idle || m_state == State::Move)
        GoState(State::DefaultAttack);
    else
        m_queued = State::DefaultAttack;
}

void Commander::Victory()
{
    if (m_state == State::DefaultAttack || m_state == State::ActiveAttack)
        m_queued = State::Victory;
    else
        GoState(State::Victory);
}

void Commander::TakeHit(const Vec3& direction, float force)
{
    if (m_body && m_state < State::Turtle) m_hit.Strike(*m_body, direction, force);
    if (m_state == State::Idle || m_state == State::Move || m_state == State::Stun) m_animator.SetTrigger(kTakeHit);
}

// ---- states

Name Commander::FlagOf(State state)
{
    static const Name kMove{"Move"}, kStun{"Stun"}, kTurtle{"Turtle"}, kVanish{"Vanish"};
    return state == State::Move     ? kMove
           : state == State::Stun   ? kStun
           : state == State::Turtle ? kTurtle
           : state == State::Vanish ? kVanish
                                    : Name();
}

void Commander::Exit()
{
    // Clears triggers that haven't taken effect; they would interrupt the next animation.
    for (const Name order : {kMoveStart, kAttack, kAbility}) m_animator.ResetTrigger(order);
    if (const Name flag = FlagOf(m_state)) m_animator.SetBool(flag, false);
    if (m_state == State::Vanish && m_body) {
        m_body->SetActive(true);
        for (const HideFXs* effect : HidingOf(m_body)) effect->PlayAppearFXs();
    }
    m_speed.MoveState = m_speed.AbilityState = m_isMoving = false;
}

void Commander::Enter(State state)
{
    Exit();
    m_state = state;
    m_since = 0;
    m_isSeen = m_isOver = false;
    m_wait = state == State::Victory ? kCheers * Chance(m_army->ICO_Id) : kWatchdog;
    m_speed.MoveState = state == State::Move;
    const bool isThreat = state == State::ActiveAttack && m_army->ICO_Team == proto::TEAM_ENEMY;
    if (isThreat) m_speed.AbilitySpeedRatio = kWarning;
    m_speed.AbilityState = state == State::DefaultAttack || isThreat;
    Act();
    if (state == State::Death) ArmySounds::LeaderFalls(*m_army);
    if (state == State::Victory) ArmySounds::LeaderCheers(*m_army);
    if (state == State::Idle && m_queued != State::None) Enter(std::exchange(m_queued, State::None));
}

void Commander::Act()
{
    if (const Name flag = FlagOf(m_state)) m_animator.SetBool(flag, true);
    switch (m_state) {
    case State::Move:
        return m_animator.SetTrigger(kMoveStart);
    case State::DefaultAttack:
        return m_animator.SetTrigger(kAttack);
    case State::ActiveAttack:
        return m_animator.SetTrigger(kAbility);
    case State::Vanish:
        for (const HideFXs* effect : HidingOf(m_body)) effect->PlayVanishFXs();
        if (m_body) m_body->SetActive(false);
        return;
    case State::Death:
        ShowParts(false);
        if (m_body) PlayEffect("fx_hero_falls", GetObject());
        m_animator.SetTrigger(kDie);
        if (!m_body) return;
        ClearTeamColor(*m_body);
        m_death = DeathFx::OfCommander(*m_body);
        return m_death.Start();
    default:
        return;
    }
}

void Commander::Step()
{
    const auto seconds = static_cast<float>(Clock::Frame());
    Object& object = GetObject();
    // Winners turn to the direction in which their side marched.
    const bool cheers = m_state == State::Victory || (m_state == State::End && m_army->IsAlive());
    const Vec3 place = OnGround(m_army->Position()),
               ahead = (cheers ? Battlefield::GetMarchDirection(m_army->ICO_Team) : m_army->Forward()) * Vec3(1, 0, 1);
    if (AngleBetween(object.LocalRotation() * kForward, ahead) > kTurnsFrom)
        object.SetLocalRotation(TurnTowards(object.LocalRotation(), LookAlong(ahead), kTurnSpeed * seconds));
    if (object.LocalPosition() != place)
        object.SetLocalPosition(Smooth(object.LocalPosition(), place, m_velocity, kFollows, seconds));

    m_speed.Pause = CombatTimebase::CombatPaused() && !CombatTimebase::IsOwner(m_army->ICO_Id);
    m_speed.UpdateSpeed();
    m_hit.Step(seconds);
    if (m_state == State::Move) Walk();
    if (m_state == State::DefaultAttack || m_state == State::ActiveAttack) Strike();
    if (m_state == State::Victory && (m_wait -= seconds) <= 0) Cheer();
    if (m_state == State::Death && m_body && m_death.IsComplete()) {
        m_state = State::End;
        m_death.Restore();
        m_body->SetActive(false); // last, because the model may hide itself when it dies
    }
}

// The army waits until the walking animation has started.
void Commander::Walk()
{
    if (!m_animator.IsValid() || m_animator.IsState(kLocomotion)) {
        m_isMoving = true;
        m_wait = kWatchdog;
        return;
    }
    if ((m_wait -= CombatTimebase::DeltaTime()) > 0) return;
    const Name other = PlayedOf(m_animator, kOtherStates), attack = PlayedOf(m_animator, kAttackStates);
    LogError("Commander Watchdog - Movement restart: {} Commander: {}",
             other    ? other.Text()
             : attack ? attack.Text()
                      : "Uknown",
             m_army->ICO_Name());
    Enter(State::Move);
}

// A clip without an end event is over when another one plays, or after a time limit.
void Commander::Strike()
{
    const bool isActive = m_state == State::ActiveAttack;
    const Moves& usual = isActive ? kCast : kBlow;
    Ability& ability = isActive ? m_army->ActiveAbility() : m_army->DefaultAbility();
    m_since += static_cast<float>(Clock::Frame()) * m_speed.Speed();
    if (m_animator.IsValid()) {
        const bool plays = isActive ? m_animator.IsState(kAbility) : static_cast<bool>(PlayedOf(m_animator, kAttackStates));
        m_isOver |= m_isSeen ? !plays : m_since > usual.end;
        m_isSeen |= plays;
    } else {
        if (m_since >= usual.execute && ability) isActive ? ExecuteActive() : ability.Execute();
        m_isOver = m_since >= usual.end;
    }
    if (!m_isOver) return;
    if (ability && !ability.IsDone()) {
        if (isActive) LogError("Commander - missing active ability execute event: {}", m_army->ICO_Name());
        ability.Execute();
    }
    if (m_state == State::ActiveAttack || m_state == State::DefaultAttack) Enter(State::Idle);
}

void Commander::Cheer()
{
    m_animator.SetTrigger(kVictory);
    m_state = State::End;
    if (m_body && m_army->ICO_Team == proto::TEAM_FRIEND) PlayEffect("fx_victory", GetObject());
}

void Commander::Execute()
{
    if (m_state == State::DefaultAttack && m_army->DefaultAbility()) m_army->DefaultAbility().Execute();
}
void Commander::ExecuteActive()
{
    if (m_state == State::ActiveAttack && m_army->ActiveAbility()) m_army->ActiveAbility().Execute();
    if (m_state == State::ActiveAttack) m_speed.AbilitySpeedRatio = 1; // it has fallen
}

void Commander::Cast()
{
    if (m_state != State::ActiveAttack && m_state != State::DefaultAttack) return;
    const Ability& ability = m_state == State::ActiveAttack ? m_army->ActiveAbility() : m_army->DefaultAbility();
    if (ability) AbilityEffects::ShowCast(ability.Data(), *m_army);
}

void Commander::SwipeStart()
{
    const Ability& ability = m_army->DefaultAbility();
    if (!ability || !m_body) return;
    const AbilityDataFXPack& look = *ability.Data().FXPack;
    const std::array<const std::string*, 3> trails{&look.WeaponTrail01, &look.WeaponTrail02, &look.WeaponTrail03};
    for (std::size_t i = 0; i < trails.size(); ++i)
        if (m_animator.IsState(kAttackStates[i + 1]) && !trails[i]->empty()) PlayEffect(*trails[i], *m_body);
}

void Commander::Footstep()
{
    ArmySounds::Footstep(*m_army);
    if (m_state == State::Move && m_body) PlayEffect("fx_step", GetObject());
}

} // namespace kelmor
