#pragma once

#include "assets/Effects.h"
#include "engine/Ref.h"
#include "engine/Vector.h"

#include <functional>

namespace kelmor
{

class ICombatObject;

// The path of a missile: straight, or an arc that begins at this angle above it, in degrees.
struct FlightPath
{
    Vec3 from{0}, to{0};
    float speed = 10; // units a second
    float angle = 0;  // up to 80
    float Seconds() const;
    Vec3 At(float seconds) const;
};

// Projectiles. They belong to the rules: a hit takes place when the projectile arrives, whether it is drawn or not.
//     Flights::Launch({.from = bow, .to = target, .speed = 20, .angle = 45, .onArrival = [=] { ... }});
struct Flight
{
    Vec3 from{0}, to{0};
    Ref<ICombatObject> target{};       // followed while it lives; afterwards, its last position is the goal
    Vec3 aside{0};                     // from the target to the goal, for example to one of its soldiers
    float speed = 10;                  // units a second
    float angle = 0;                   // degrees above the straight way at the start, up to 80: an arc that ends at `to`
    std::function<void()> onArrival{}; // exactly once
    Ref<Object> body{};                // the visible object; moved along and destroyed at the arrival
    EffectHandle effect{};             // what is seen of the body, if anything; stopped before that
};

// A body that is thrown through the air until it lands.
//     Flights::Throw({.from = place, .direction = kUp, .speed = 24, .onLanding = [=](const Vec3& where) { ... }});
struct ThrownBody
{
    Vec3 from{0}, direction{0, 1, 0};
    float speed = 24, gravity = 30;
    Vec3 turning{0}; // degrees per second about each axis; it lands in its original orientation
    std::function<void(const Vec3& where)> onLanding{};
    Ref<Object> body{};
};

class Flights
{
public:
    static void Launch(Flight flight);
    static void Throw(ThrownBody thrown);
    static void Update();
    static void Reset(); // removes everything that is flying
    static int Count();
};

} // namespace kelmor
