#include "assets/characters/ModelPlaces.h"
#include "assets/effects/FXMgr.h"
#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/abilities/EnemyBot.h"
#include "battle/army/Army.h"
#include "battle/army/ArmySounds.h"
#include "config/Configurations.h"
#include "config/SceneTools.h"
#include "core/Lessons.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Log.h"

#include <algorithm>

// The states of an army, and the commands that change them.
namespace kelmor
{
using namespace proto;

const StateName Army::kIdle{"IdleState"}, Army::kDeath{"DeathState"}, Army::kVictory{"VictoryState"}, Army::kStun{"StunState"},
    Army::kTurtle{"TurtleState"}, Army::kMovePath{"MovePathState"}, Army::kMoveTarget{"MoveTargetState"},
    Army::kStartActiveAbility{"StartActiveAbilityState"}, Army::kActiveAbility{"ActiveAbilityState"},
    Army::kDefaultAbility{"DefaultAbilityState"}, Army::kMarch{"MarchState"}, Army::kTeleport{"TeleportState"},
    Army::kHide{"HideState"};

namespace
{
const Setting<std::string> kTeleportOut{"ArmyTeleportOutFx", ""}, kTeleportIn{"ArmyTeleportInFx", ""},
    kTeleportSound{"ArmyTeleportSound", ""}, kStunFx{"ArmyStunFX", ""};
const Setting<float> kSlowest{"DefaultAttackSlowdownClamp", 0}, kQuickest{"DefaultAttackSpeedupClamp", 0};
constexpr float kTeleportDelay = 0.1f; // seconds, twice
constexpr float kBehindSlower = 0.05f; // how much slower than the army in front

void PlayHere(const std::string& effect, const Vec3& place)
{
    if (EffectPlayer::s_current && !effect.empty()) FXMgr::PlayFX(effect, nullptr, place);
}

bool IsSyncing() { return Battle::Current().catchingUp; }

// The speed of the basic attack, relative to the normal one.
float AttackSpeedRatio(const ArmyStats& stats, FlankBonus bonus)
{
    const float usual = stats.Base().Float(HeroStatsEnum::BasicAttackCycleTime), now = stats.BasicAttackCycleTime();
    float ratio = usual > 0 && now > 0 ? usual / now : 1;
    if (bonus == FLANK_BONUS_PREEMPTIVE_STRIKE) ratio *= 2;
    return kQuickest > 0 ? std::clamp<float>(ratio, kSlowest, std::max<float>(kSlowest, kQuickest)) : ratio;
}
} // namespace

void Army::Created()
{
    SimpleStateMachine& sm = SimpleStateMachine::CreateSSM(&GetObject(), "Army");
    sm.AutoUpdate = false;
    const auto end = &Self::EndMove;
    sm.AddState({kIdle, {}, {*this, &Self::FaceCurrentTarget}});
    sm.AddState({kDeath, {*this, &Self::EnterDeath}});
    sm.AddState({kVictory, {*this, &Self::EnterVictory}});
    sm.AddState({kStun, {*this, &Self::EnterStun}, {}, {*this, &Self::ExitStun}});
    sm.AddState({kTurtle, {*this, &Self::EnterTurtle}, {}, {*this, &Self::ExitTurtle}});
    sm.AddState({kMovePath, {*this, &Self::BeginMove}, {*this, &Self::StepPath}, {*this, end}});
    sm.AddState({kMoveTarget, {*this, &Self::BeginMove}, {*this, &Self::StepFollow}, {*this, end}});
    sm.AddState({kStartActiveAbility, {}, {*this, &Self::UpdateStartActiveAbility}, {*this, &Self::ExitStartActiveAbility}});
    sm.AddState({kActiveAbility,
                 {*this, &Self::EnterActiveAbility},
                 {*this, &Self::UpdateActiveAbility},
                 {*this, &Self::ExitActiveAbility}});
    sm.AddState({kDefaultAbility,
                 {*this, &Self::EnterDefaultAbility},
                 {*this, &Self::UpdateDefaultAbility},
                 {*this, &Self::ExitDefaultAbility}});
    sm.AddState({kMarch, {}, {*this, &Self::StepMarch}, {*this, end}});
    sm.AddState({kTeleport, {*this, &Self::EnterTeleport}, {*this, &Self::UpdateTeleport}, {*this, &Self::ExitTeleport}});
    sm.AddState({kHide, {*this, &Self::EnterHide}, {}, {*this, &Self::ExitHide}});
    m_sm = sm;
    MyCommander = Commander::Create(*this);
}

void Army::Step()
{
    if (CombatTimebase::IsOwner(ICO_Id) && !CombatTimebase::CombatPaused()) CombatTimebase::ReleaseOwn(ICO_Id);
    m_sm->ManualUpdate();
    UpdateAttackFormation();
    if (MyCommander) MyCommander->Step();
}

bool Army::IsState(std::initializer_list<StateName> states) const
{
    return std::ranges::any_of(states, [this](StateName state) { return m_sm->IsState(state); });
}

// ---- orders

void Army::MovePath(const CommandBase&, std::vector<Vec3> path)
{
    m_path.clear();
    if (path.empty()) {
        if (IsState({kMovePath, kMarch})) m_sm->Transition(kIdle);
        return;
    }
    m_moveDuringSync = IsSyncing();
    if (ActiveAbilityInProgress()) return LogWarning("MovePath - tried to move while we are running an active ability");
    m_path = std::move(path);
    std::ranges::reverse(m_path);
    m_sm->Transition(kMovePath);
}

void Army::MoveTarget(const CommandBase&, Army* target, const Vec3& offset)
{
    m_moveDuringSync = IsSyncing();
    m_followed = target;
    m_offset = offset;
    if (!target) {
        if (IsState({kMoveTarget, kMarch})) m_sm->Transition(kIdle);
    } else if (ActiveAbilityInProgress()) {
        LogWarning("MoveTarget - tried to move while we are running an active ability");
    } else {
        m_sm->Transition(kMoveTarget);
    }
}

void Army::MoveStop(const CommandBase&, const Vec3& position)
{
    m_path.clear();
    if (IsState({kMovePath, kMarch, kMoveTarget})) m_sm->Transition(kIdle);
    m_moveDuringSync |= IsSyncing();
    if (m_moveDuringSync) RelocateArmy(position, GetObject().LocalRotation());
}

void Army::March(const CommandBase&)
{
    m_moveDuringSync = IsSyncing();
    m_sm->Transition(kMarch);
}

void Army::MoveTeleport(const CommandBase&, const Vec3& location)
{
    m_destination = location;
    m_sm->Transition(kTeleport);
}

void Army::StunArmy(const CommandBase&, bool activate)
{
    if (activate)
        m_sm->Transition(kStun);
    else if (m_sm->IsState(kStun))
        m_sm->Transition(kIdle);
}

void Army::HideArmy(const CommandBase&, bool hide)
{
    if (hide)
        m_sm->Transition(kHide);
    else if (IsHidden())
        m_sm->Transition(kIdle);
}

void Army::TurtleArmy(const CommandBase&) { m_sm->Transition(kTurtle); }
void Army::Die(const CommandBase&) { m_sm->Transition(kDeath); }
void Army::Victory(const CommandBase&) { m_sm->Transition(kVictory); }

void Army::RunAbility(const CommandBase&, AbilitySlot slot)
{
    if (slot <= AS_Invalid || slot > AS_HeroEgg || !abilities[static_cast<std::size_t>(slot)])
        return LogWarning("Army.RunAbility Error: ArmyId={}, Name={}, AbilitySlot={}", ICO_Id, ICO_Name(), EnumName(slot));
    // Only death interrupts an active ability; otherwise the battle would wait for it forever.
    const bool isCasting = m_sm->IsState(kStartActiveAbility) || (m_sm->IsState(kActiveAbility) && !ActiveAbility().IsDone());
    if (!IsAlive() || (slot <= AS_Active && isCasting)) return;
    Ability& ability = abilities[static_cast<std::size_t>(slot)];
    if (slot != AS_Active || ability.Data().EnergyCost == 0) ability.PayHealth(); // else with its energy
    AbilityTarget = CurrentTarget;
    if (slot == AS_Default) return m_sm->Transition(kDefaultAbility);
    if (slot != AS_Active) return ability.StartPassive();
    if (m_sm->IsState(kDefaultAbility)) m_sm->Transition(kIdle); // the blow at hand is broken off
    m_sm->Transition(kStartActiveAbility);
}

// ---- on the way

void Army::BeginMove() { m_isMoving = true; }

void Army::EndMove(StateName next)
{
    if (next == kMovePath || next == kMoveTarget) return;
    m_isMoving = false;
    MyCommander->DisableMove();
}

void Army::GoTo(const Vec3& place)
{
    const float speed = ArmySpeed();
    MyCommander->EnabledMove(speed);
    if (!MyCommander->IsMoving()) return;
    const Vec3 from = Position();
    GetObject().SetLocalPosition(MoveTowards(from, place, speed * CombatTimebase::DeltaTime()));
    GetObject().SetLocalRotation(LookAlong(place - from));
}

void Army::StepPath()
{
    while (!m_path.empty() && Battlefield::IsWithinRange(Position(), m_path.back(), 0)) m_path.pop_back();
    m_path.empty() ? m_sm->Transition(kIdle) : GoTo(m_path.back());
}

void Army::StepFollow()
{
    const Vec3 goal = m_followed ? m_followed->Position() + m_offset : Position();
    Battlefield::IsWithinRange(Position(), goal, 0) ? m_sm->Transition(kIdle) : GoTo(goal);
}

// An army doesn't run into the one in front of it in the same row.
float Army::GetMarchSpeed() const
{
    float speed = ArmySpeed();
    for (const Army* other : CombatObjMgr::GetAllArmies()) {
        const bool isAhead = other->ICO_Team == ICO_Team && other->m_row == m_row && other->m_column < m_column;
        if (isAhead && other->ArmySpeed() > kBehindSlower) speed = std::min(speed, other->ArmySpeed() - kBehindSlower);
    }
    return speed;
}

void Army::StepMarch()
{
    const float speed = GetMarchSpeed();
    const Vec3 forward = Battlefield::GetMarchDirection(ICO_Team), from = Position();
    Vec3 next = MoveTowards(from, from + forward, speed * CombatTimebase::DeltaTime());
    next.y = KUtility::SampleTerrainHeight(next);
    m_isMoving = Battlefield::IsInside(next) && Battlefield::IsFowardMarchClear(*this);
    if (!m_isMoving) return MyCommander->DisableMove();
    GetObject().SetLocalPosition(next);
    GetObject().SetLocalRotation(LookAlong(forward));
    MyCommander->EnabledMove(speed);
}

// ---- the basic attack

void Army::FaceCurrentTarget() { FaceTarget(CurrentTarget.Get()); }
void Army::FaceAbilityTarget() { FaceTarget(AbilityTarget.Get()); }

void Army::TurnToOverride(const Ability& ability)
{
    if (ICombatObject* other = ability.GetOverrideTarget()) AbilityTarget = other;
    FaceAbilityTarget();
}

void Army::EnterDefaultAbility(StateName)
{
    FaceAbilityTarget();
    ICO_OnBasicAbilityFired();
    const float ratio = AttackSpeedRatio(ICO_Stats, GetFlankBonus());
    if (!DefaultAbility().Start(AbilityTarget.Get())) return;
    MyCommander->StartDefaultAbility(ratio);
    Soldiers.EnableAbility(ratio);
    TurnToOverride(DefaultAbility());
}

void Army::UpdateDefaultAbility()
{
    FaceAbilityTarget();
    if (DefaultAbility().IsDone() && MyCommander->IsIdle()) m_sm->Transition(kIdle);
}

void Army::ExitDefaultAbility(StateName)
{
    if (!DefaultAbility().IsDone()) DefaultAbility().Cancel();
}

// ---- the active ability

// An ability with a close-up first has to stop the clock of all other fighters.
void Army::UpdateStartActiveAbility()
{
    const bool needsClock = ActiveAbility().Data().HasPresentation && !IsSyncing();
    if (!needsClock || CombatTimebase::RequestOwn(ICO_Id, ICO_Team)) m_sm->Transition(kActiveAbility);
}

void Army::ExitStartActiveAbility(StateName next)
{
    if (next == kActiveAbility) return;
    if (next != kDeath && !Battle::Current().isReplay) // a replay's log may run without frames
        LogError("OnExitStartActiveAbility - exit active ability start is not going to active state.  Aborting ability.");
    AbortActiveAbility(ICO_Id);
}

void Army::EnterActiveAbility(StateName)
{
    m_executedTold = false;
    FaceAbilityTarget();
    Ability& ability = ActiveAbility();
    ICO_OnActiveAbilityFired(ability.Data().Name);
    if (!ability.Start(AbilityTarget.Get())) {
        LogWarning("Army.StartAbility - Active ability failed to start: {}", ability.Data().Name);
        AbortActiveAbility(ICO_Id);
        return ReleaseClock();
    }
    MyCommander->StartActiveAbility();
    Soldiers.EnableAbility(1);
    TurnToOverride(ability);
    if (ICO_Team == TEAM_FRIEND && !Battle::Current().isReplay) Lessons::Trigger(TutorialEventTrigger::HeroAbilityCast);
}

void Army::UpdateActiveAbility()
{
    FaceAbilityTarget();
    const bool isDone = ActiveAbility().IsDone();
    if (isDone && !std::exchange(m_executedTold, true)) ICO_OnActiveAbilityExecuted();
    if (isDone && MyCommander->IsIdle()) m_sm->Transition(kIdle);
}

// Broken off it must not leave the clock standing.
void Army::ExitActiveAbility(StateName next)
{
    if (ActiveAbility().IsDone()) return;
    if (next != kDeath && next != kVictory)
        LogError("OnExitActiveAbility called when active ability is not done! Next State: {}", next.Text());
    ActiveAbility().Cancel();
}

void Army::ReleaseClock()
{
    if (CombatTimebase::IsOwner(ICO_Id)) CombatTimebase::ReleaseOwn(ICO_Id);
}

// ---- elsewhere in a moment

void Army::EnterTeleport(StateName)
{
    PlayHere(kTeleportOut, Position());
    ArmySounds::Play(*this, kTeleportSound.Get(), "Magic");
    m_sm->WaitTime = kTeleportDelay;
    m_hasArrived = false;
    MyCommander->BeginHide();
}

void Army::UpdateTeleport()
{
    if (std::exchange(m_hasArrived, true)) return m_sm->Transition(kIdle);
    PlayHere(kTeleportIn, m_destination);
    m_sm->WaitTime = kTeleportDelay;
    MyCommander->EndHold();
}

void Army::ExitTeleport(StateName) { RelocateArmy(m_destination, LookAlong(Battlefield::GetMarchDirection(ICO_Team))); }

// ---- held, hidden, over

void Army::EnterStun(StateName)
{
    MyCommander->BeginStun();
    Soldiers.Begin(SoldierState::Stun);
    Object* body = MyCommander->Body();
    if (!kStunFx.Get().empty()) m_stunFx = PlayEffect(kStunFx.Get(), body ? PlaceOn(*body, "HUD") : GetObject());
    ArmySounds::BeginStun(*this);
}
void Army::ExitStun(StateName)
{
    MyCommander->EndHold();
    Soldiers.Begin(SoldierState::Idle);
    m_stunFx.End();
    ArmySounds::EndStun(*this);
}

void Army::EnterTurtle(StateName)
{
    MyCommander->BeginTurtle();
    Soldiers.Begin(SoldierState::Turtle);
}
void Army::ExitTurtle(StateName)
{
    MyCommander->EndHold();
    Soldiers.Begin(SoldierState::Idle);
}

void Army::EnterHide(StateName)
{
    MyCommander->BeginHide();
    CombatObjMgr::onNews()({.army = ICO_Id, .what = CombatNews::Hid});
}
void Army::ExitHide(StateName next)
{
    MyCommander->EndHold();
    if (next != kDeath) CombatObjMgr::onNews()({.army = ICO_Id, .what = CombatNews::Came});
}

void Army::EnterDeath(StateName)
{
    m_sm->Lock = true;
    m_path.clear();
    ICO_Stats.SetCurrentHp(0);
    ActiveAbility().Cancel(); // returns the energy if the ability was still waiting for its turn
    AbilityQueue::Remove(ICO_Id);
    ICO_OnDeath(*this);
    MyCommander->Die();
    ReleaseClock();
    Soldiers.Die();
    CombatObjMgr::onNews()({.army = ICO_Id, .what = CombatNews::Fell});
}

void Army::EnterVictory(StateName)
{
    m_sm->Lock = true;
    MyCommander->Victory();
    Soldiers.Begin(SoldierState::Victory);
    ArmySounds::Cheer(*this);
}

// ---- where its soldiers gather

void Army::UpdateAttackFormation()
{
    int directions = AttackFormation::None;
    constexpr float kEngaged = 2 * 7.2f * 7.2f; // squared: the diagonal of a square of 7.2
    const Vec3 place = Position();
    if (const Army* target = CurrentTarget.Get()) {
        const Vec3 way = target->Position() - place;
        if (m_unitType == ARCHER || AbilityTarget == target || glm::dot(way, way) <= kEngaged)
            directions = AttackFormation::DirectionOf(way);
        if (m_unitType != ARCHER)
            for (const Army* other : CombatObjMgr::GetAllArmies())
                if (other != target && other->CurrentTarget == this && other->AbilityTarget == this && other->IsAlive() &&
                    other->ICO_Team != ICO_Team && !other->IsRanged())
                    directions |= AttackFormation::DirectionOf(other->Position() - place);
    }
    Soldiers.formation.SetAttackDirection(directions);
}

} // namespace kelmor
