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

// A soldier of a troop.
struct Soldier
{
    SoldierState state = SoldierState::Idle;
    bool mayStrike = false; // set once for each blow of the commander
    bool isTurning = false;
    bool isSeen = false;    // whether the clip of the blow is playing
    std::int16_t node = -1; // of the formation
    int id = 0;
    Vec3 place{0};
    float facing = 0, wanted = 0; // degrees about the vertical
    float speed = 0, speedChange = 0;
    float lag = 0;                            // the share by which the soldier is slower; below 0: faster, to catch up
    float lagLeft = 0, lagTime = 0, damp = 0; // seconds
    float nodeLeft = 0;                       // seconds until the search for a better node
    float wait = 0;                           // seconds until the next blow, or until the state's next action
    Ref<Object> body;
    AnimatorProxy animator;
    DeathFx death;
};

// The soldiers of one army. They show its strength and have no influence on the battle: they gather on the side from which the
// army is attacked, strike together with their commander, and fall as the army loses hit points.
//     army.Soldiers.AdjustCount({.throws = payload.DeathBehavior, .place = where});
//     army.Soldiers.Begin(SoldierState::Stun);
// All soldiers of a battle are stored in one array; a Troop is the army's section of it: first the living, then the fallen.
class Troop
{
public:
    // Creates `capacity` soldiers; fewer are alive if the hero is wounded.
    void Muster(Army& army, int capacity, std::string model, std::string_view ability);
    void ShowBodies();
    void Disband(); // returns their models to the pool

    int Count() const { return m_standing; }
    std::vector<Ref<Object>> Bodies() const; // of the living
    AttackFormation formation;

    // How soldiers fall when the army loses hit points: on the spot, or thrown through the air.
    struct Loss
    {
        proto::AbilityDeathType throws{};
        bool isFromSide = false; // soldiers are always thrown then
        Vec3 place{0}, direction{0};
    };
    void AdjustCount(const Loss& loss);
    void Die(); // all soldiers; those that are being thrown die when they land
    void Begin(SoldierState state);
    void EnableAbility(float speedRatio); // called when the leader attacks: each soldier may hit once
    void Relocate(const Quat& rotation);
    std::optional<Vec3> TargetPoint() const; // the position of a soldier, preferably a fighting one

    static void Execute(const Object& model); // called by the soldier's clip when the blow takes effect
    static void Dye(Object& model, proto::Team team);
    static void UpdateAll();

private:
    // A front that moves through the troop and throws the soldiers it reaches.
    struct Throw
    {
        proto::AbilityDeathType type;
        Vec3 begin, point, forward, launch;
        int left;
    };
    struct Around;                  // data of the surroundings that all soldiers share in a frame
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
    static void Show(const Soldier& soldier); // moves the model to the soldier's position
    void SetBody(Soldier& soldier, Object& model);
    static void Release(Soldier& soldier);
    Soldier& Fall(std::size_t place); // moves the soldier from the living to the fallen
    void Kill(std::size_t place);
    void BeginThrow(proto::AbilityDeathType type, int count, const Loss& loss);
    void UpdateThrows(float seconds);
    void Pass(Throw& sweep); // throws the soldiers that the front has reached
    void Launch(std::size_t place, const Vec3& direction);
    void Land(int id, const Vec3& where);

    Ref<Army> m_army;
    std::size_t m_begin = 0; // in the row of all
    int m_standing = 0, m_size = 0, m_maxSoldiers = 0;
    std::string m_model;
    const AbilityData* m_ability = nullptr;
    std::vector<Throw> m_throws;
    float m_speedRatio = 1; // speed of their attacks
    bool m_isDead = false;
};

} // namespace kelmor
