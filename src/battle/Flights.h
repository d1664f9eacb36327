#pragma once

#include "engine/Ref.h"
#include "engine/Vector.h"

#include <functional>

namespace kelmor
{

class ICombatObject;
class Object;

// Whatever flies through a battle. Hits wait for it, with or without a picture: it is a rule.
//     Flights::Launch({.from = bow, .to = target, .speed = 20, .onArrival = [=] { ... }});
struct Flight
{
    Vec3 from{0}, to{0};
    Ref<ICombatObject> target{};       // followed while he lives
    float speed = 10;                  // units a second
    float angle = 0;                   // degrees above the ground at the start; 0: straight
    std::function<void()> onArrival{}; // exactly once
    Ref<Object> body{};                // what is seen of it: carried along
    Vec3 place{0};
    float share = 0; // of the way
};

class Flights
{
public:
    static void Launch(Flight flight);
    static void Update();
    static void Reset();
    static int Count();
};

} // namespace kelmor
