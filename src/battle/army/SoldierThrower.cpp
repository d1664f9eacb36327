#include "battle/Flights.h"
#include "battle/army/Army.h"
#include "battle/army/ArmySounds.h"
#include "engine/Find.h"
#include "engine/Geometry.h"
#include "engine/Log.h"
#include "engine/Random.h"

#include <algorithm>

// Throws soldiers through the air after a strong hit.
namespace kelmor
{
using namespace proto;

namespace
{
constexpr float kSpeed = 24, kSpread = 0.15f, kGravity = 28; // units a second, their share, and a second more
constexpr float kDistance = 8;                               // range of a sweep
constexpr float kTumbles = 86;                               // degrees a second, at most
} // namespace

void Troop::BeginThrow(AbilityDeathType type, int count, const Loss& loss)
{
    const Vec3 forward = Direction(Vec3(loss.direction.x, 0, loss.direction.z));
    if (forward == Vec3(0) && type != AD_ThrowUp && type != AD_ThrowRadius)
        LogWarning("Attempt to throw soldiers with zero direction vector.");
    Throw sweep{.type = type, .begin = loss.place, .point = loss.place, .forward = forward, .launch = kUp, .left = count};
    if (type == AD_ThrowForward) sweep.launch += forward * 0.5f;
    if (type == AD_ThrowLeft || type == AD_ThrowRight) {
        // The blow moves from one side of the troop to the other.
        sweep.forward = TurnAbout(kUp, type == AD_ThrowLeft ? -90.0f : 90.0f) * forward;
        sweep.launch += sweep.forward * 0.8f;
        const auto along = [&](const Soldier& soldier) { return glm::dot(soldier.place, sweep.forward); };
        sweep.begin = sweep.point = std::ranges::min(Standing(), {}, along).place;
    }
    Pass(sweep);
    const bool goesOn = (type == AD_ThrowLeft || type == AD_ThrowRight) && sweep.forward != Vec3(0) && sweep.left > 0;
    if (goesOn) m_throws.push_back(sweep);
}

void Troop::UpdateThrows(float seconds)
{
    if (m_throws.empty()) return;
    for (Throw& sweep : m_throws) {
        sweep.point += sweep.forward * (kSpeed * seconds);
        Pass(sweep);
    }
    std::erase_if(m_throws,
                  [](const Throw& sweep) { return sweep.left <= 0 || glm::distance(sweep.begin, sweep.point) > kDistance; });
    if (m_throws.empty() && m_isDead) Die(); // soldiers that the front didn't reach
}

void Troop::Pass(Throw& sweep)
{
    const bool isSweep = sweep.type == AD_ThrowLeft || sweep.type == AD_ThrowRight;
    int thrown = 0;
    for (std::size_t place = 0; place < static_cast<std::size_t>(m_standing) && sweep.left > 0;) {
        const Vec3 from = Row()[place].place - sweep.point;
        if (isSweep && glm::dot(sweep.forward, from) >= 0) {
            ++place; // not yet
            continue;
        }
        Launch(place, sweep.type == AD_ThrowRadius ? kUp + from / m_army->Width() : sweep.launch);
        --sweep.left;
        ++thrown;
    }
    if (thrown > 0) ArmySounds::Thrown(*m_army, thrown);
}

void Troop::Launch(std::size_t place, const Vec3& direction)
{
    Soldier& soldier = Fall(place);
    Enter(soldier, SoldierState::Throw);
    const auto drawn = [id = soldier.id](int which) { return Chance(id, which); };
    Flights::Throw({.from = soldier.place,
                    .direction = direction,
                    .speed = kSpeed * (1 + kSpread * (2 * drawn(1) - 1)),
                    .gravity = kGravity,
                    .turning = Vec3(drawn(2), 0, drawn(3)) * kTumbles,
                    .onLanding =
                        [army = m_army, id = soldier.id](const Vec3& where) {
                            if (army) army->Soldiers.Land(id, where);
                        },
                    .body = soldier.body});
}

void Troop::Land(int id, const Vec3& where)
{
    auto* landed = FindIn(Row(), id, &Soldier::id);
    if (!landed || landed->state != SoldierState::Throw) return;
    landed->place = where;
    Enter(*landed, SoldierState::Death);
}

} // namespace kelmor
