#pragma once

#include "assets/AnimatorProxy.h"
#include "battle/army/AttackFormation.h"
#include "battle/army/DeathFx.h"
#include "engine/Ref.h"
#include "proto/ability.pb.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

namespace kelmor
{

class Army;
class ICombatObject;
struct AbilityData;

enum class SoldierState : std::uint8_t
{
    Idle,
    Move,
    Attack,
    Stun,
    Turtle,
    Victory,
    Cheering, // and nothing else any more
    Throw,
    Death,
    Gone
};

// One of many.
struct Soldier
{
    SoldierState state = SoldierState::Idle;
    bool mayStrike = false; // once for each blow of his leader
    bool isTurning = false;
    bool isSeen = false;    // the clip of his blow
    std::int16_t node = -1; // of the formation
    int id = 0;
    Vec3 place{0};
    float facing = 0, wanted = 0; // degrees about the vertical
    float speed = 0, speedChange = 0;
    float lag = 0;                            // the share by which he is slower; below 0: he catches up
    float lagLeft = 0, lagTime = 0, damp = 0; // seconds
    float nodeLeft = 0;                       // until he looks for a better place
    float wait = 0;                           // until the next blow, or whatever his state waits for
    Ref<Object> body;
    AnimatorProxy animator;
    DeathFx death;
};

// The soldiers of one army. They show how strong it is and never decide anything: they close ranks on the side from which it is
// attacked, strike when their leader does, and fall as its hit points do.
//     army.Soldiers.AdjustCount({.throws = payload.DeathBehavior, .place = where});
//     army.Soldiers.Begin(SoldierState::Stun);
// All of a battle stand in one row, walked in order; here is an army's share of it: first who stands, then the fallen.
class Troop
{
public:
    // As many as the hero can lead; fewer stand if he is wounded.
    void Muster(Army& army, int capacity, std::string model, std::string_view ability);
    void ShowBodies();
    void Disband(); // their bodies go back to where they came from

    int Count() const { return m_standing; }
    std::vector<Ref<Object>> Bodies() const; // of those who stand
    AttackFormation formation;

    // What an army's hit points cost it: they lie where they stood, or fly.
    struct Loss
    {
        proto::AbilityDeathType throws{};
        bool isFromSide = false; // then they fly in any case
        Vec3 place{0}, direction{0};
    };
    void AdjustCount(const Loss& loss);
    void Die(); // all; those in a throw's way when it is over
    void Begin(SoldierState state);
    void EnableAbility(float speedRatio); // their leader strikes: so may they
    void Relocate(const Quat& rotation);
    std::optional<Vec3> TargetPoint() const; // somebody's, of those who fight if there are any

    static void Execute(const Object& model); // his clip tells that the blow falls
    static void Dye(Object& model, proto::Team team);
    static void UpdateAll();

private:
    // Goes through the troop and throws whoever it passes.
    struct Throw
    {
        proto::AbilityDeathType type;
        Vec3 begin, point, forward, launch;
        int left;
    };
    struct Around;                  // what all of them see in this frame
    std::span<Soldier> Row() const; // the fallen included
    std::span<Soldier> Standing() const { return Row().first(static_cast<std::size_t>(m_standing)); }
    void Update();
    void Step(Soldier& soldier, const Around& around);
    void StepMove(Soldier& soldier, const Around& around);
    static void StepFallen(Soldier& soldier);
    void Enter(Soldier& soldier, SoldierState state);
    Vec3 FormationPlace(Soldier& soldier, const Vec3& center);
    static void Turn(Soldier& soldier, float seconds);
    static void Face(Soldier& soldier, const Vec3& direction);
    static void Show(const Soldier& soldier); // his place
    void SetBody(Soldier& soldier, Object& model);
    static void Release(Soldier& soldier);
    Soldier& Fall(std::size_t place); // he leaves those who stand
    void Kill(std::size_t place);
    void BeginThrow(proto::AbilityDeathType type, int count, const Loss& loss);
    void UpdateThrows(float seconds);
    void Pass(Throw& sweep); // throws whom it has reached
    void Launch(std::size_t place, const Vec3& direction);
    void Land(int id, const Vec3& where);

    Ref<Army> m_army;
    std::size_t m_begin = 0; // in the row of all
    int m_standing = 0, m_size = 0, m_maxSoldiers = 0;
    std::string m_model;
    const AbilityData* m_ability = nullptr;
    std::vector<Throw> m_throws;
    float m_speedRatio = 1; // of their blows
    bool m_isDead = false;
};

} // namespace kelmor
