#pragma once

#include "assets/AnimatorProxy.h"
#include "battle/ICombatObject.h"
#include "battle/army/DeathFx.h"
#include "battle/army/HitFx.h"

#include <array>

namespace kelmor
{

class Army;

// The visible hero of an army: follows the army's position and plays the animations of its actions. The animation clips
// determine when blows take effect and when the hero walks. Until the model is loaded, and in battles that aren't shown,
// default durations are used.
//     army.MyCommander->EnabledMove(speed);               each frame while the army is on its way
//     if (army.MyCommander->IsMoving()) ...               the hero walks: the army may move, too
//     army.MyCommander->StartDefaultAbility(ratio);       until IsIdle() again
// A request during a blow waits until the blow is finished; only the last request counts.
class Commander : public Component
{
    PLAIN_COMPONENT(Commander)

    static Commander& Create(Army& army);
    static Vec3 SizeOf(const Army& army); // of the hero's model on the field, also before it is loaded
    void SetBody(Object& model);
    Object* Body() const { return m_body.Get(); }
    AbilityPoints Points() const;
    void DestroyCommander(); // returns the model to the pool

    void SetLocation(const Vec3& position, const Quat& rotation); // at once

    void EnabledMove(float speed);
    void DisableMove() { GoState(State::Idle); }
    void StartDefaultAbility(float speedRatio);
    void StartActiveAbility() { GoState(State::ActiveAttack); }
    void TakeHit(const Vec3& direction, float force); // the direction of the push; force from 0 to 1
    void Die() { GoState(State::Death); }
    void Victory();
    void BeginStun() { GoState(State::Stun); }
    void BeginTurtle() { GoState(State::Turtle); }
    void BeginHide() { GoState(State::Vanish); }
    void EndHold() { GoState(State::Idle); } // ends stun, turtle or hiding

    bool IsMoving() const { return m_isMoving; }
    bool IsIdle() const { return m_state == State::Idle; }
    void Step(); // each frame, also while the battle is paused

    // Events of the animation clips.
    void Cast();
    void SwipeStart();
    void Execute();
    void ExecuteActive();
    void Footstep();
    void LocomotionEnter() { m_isMoving = m_state == State::Move; }
    void AbilityExit() { m_isOver = true; }

protected:
    void Destroyed() override;

private:
    enum class State : std::uint8_t
    {
        None,
        Idle,
        Move,
        DefaultAttack,
        ActiveAttack,
        Stun,
        Turtle,
        Vanish,
        Victory,
        Death,
        End
    };
    enum Point : std::uint8_t
    {
        Launch,
        Target,
        PointCount
    };
    static Name FlagOf(State state); // the animation flag that is set during this state
    Vec3 PlaceOf(Point point) const;
    void GoState(State state);
    void Enter(State state);
    void Exit();
    void Act(); // shows the state that begins
    void Walk();
    void Strike();
    void Cheer();
    void ShowParts(bool areShown) const; // shadow and mark

    Ref<Army> m_army;
    State m_state = State::None, m_queued = State::None;
    Ref<Object> m_body;
    std::array<Ref<Object>, PointCount> m_points; // of the body
    AnimatorProxy m_animator;
    AnimatorSpeedControl m_speed;
    DeathFx m_death;
    HitFx m_hit;
    Vec3 m_velocity{0};
    float m_wait = 0;                        // seconds; what for depends on the state
    float m_since = 0;                       // seconds since the current attack began
    bool m_isSeen = false, m_isOver = false; // whether the state's clip has begun, and ended
    bool m_isMoving = false;
};

} // namespace kelmor
