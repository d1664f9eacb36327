#include "battle/Flights.h"

#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatTimebase.h"
#include "battle/ICombatObject.h"
#include "config/Session.h"
#include "engine/Event.h"
#include "engine/Geometry.h"

#include <algorithm>
#include <cmath>
#include <glm/trigonometric.hpp>
#include <vector>

namespace kelmor
{
namespace
{
struct Flying : Flight
{
    explicit Flying(Flight flight) : Flight(std::move(flight)), place(from), path{from, to, speed, angle} {}
    Vec3 place;
    FlightPath path;
    float elapsed = 0;
    bool isFollowing = target.Get() != nullptr, hasArrived = false;

    void Step(float seconds)
    {
        const Vec3 before = place;
        if (isFollowing && !target) { // the target was removed: continue to its last position
            isFollowing = false;
            path = {place, to, speed};
        }
        if (target) {
            if (target->ICO_IsAlive()) to = target->ICO_Commander().target + aside;
            const Vec3 way = to - place;
            const float length = glm::length(way), step = speed > 0 ? speed * seconds : length;
            hasArrived = length <= step;
            place = hasArrived ? to : place + way / length * step;
        } else {
            elapsed += seconds;
            hasArrived = elapsed >= path.Seconds();
            place = path.At(elapsed);
        }
        if (!body) return;
        body->SetLocalPosition(place);
        if (place != before) body->SetLocalRotation(LookAlong(place - before));
        if (hasArrived) End();
    }

    // The effect returns to its pool, and parts that it leaves behind, such as smoke, remain.
    void End()
    {
        effect.Stop();
        if (body) body->Destroy();
    }
};

struct Falling : ThrownBody
{
    explicit Falling(ThrownBody thrown)
        : ThrownBody(std::move(thrown)), place(from),
          velocity(glm::dot(direction, direction) > 0 ? glm::normalize(direction) * speed : kUp * speed)
    {
        if (body) rotation = body->LocalRotation();
    }
    Vec3 place, velocity, turned{0};
    Quat rotation{1, 0, 0, 0};
    bool hasLanded = false;

    void Step(float seconds)
    {
        velocity.y -= gravity * seconds;
        place += velocity * seconds;
        turned += turning * seconds;
        const float ground = Battlefield::GroundHeight(place);
        hasLanded = velocity.y < 0 && place.y <= ground;
        if (hasLanded) place.y = ground;
        if (!body) return;
        body->SetLocalPosition(place);
        body->SetLocalRotation(hasLanded ? rotation : Quat(glm::radians(turned)) * rotation);
    }
};

struct State
{
    std::vector<Flying> flying;
    std::vector<Falling> thrown;
};
Session<State> s;
const BattleWork s_work{BattleStep::Flights, &Flights::Update, &Flights::Reset, &Flights::Reset};

void Tell(const std::function<void()>& whoWaits)
try {
    whoWaits();
} catch (...) {
    LogFailure("a flight's end");
}
} // namespace

// ---- the way

static float Steepness(float angle) { return std::tan(glm::radians(std::clamp(angle, 0.0f, 80.0f))); }

float FlightPath::Seconds() const
{
    const float steepness = Steepness(angle);
    return speed > 0 ? glm::length(to - from) * std::sqrt(1 + steepness * steepness) / speed : 0;
}

Vec3 FlightPath::At(float seconds) const
{
    const float whole = Seconds(), share = seconds >= whole ? 1 : seconds / whole;
    return from + (to - from) * share + Vec3(0, glm::length(to - from) * Steepness(angle) * share * (1 - share), 0);
}

// ---- what flies

void Flights::Launch(Flight flight) { s->flying.emplace_back(std::move(flight)); }
void Flights::Throw(ThrownBody thrown) { s->thrown.emplace_back(std::move(thrown)); }

void Flights::Update()
{
    const float step = CombatTimebase::DeltaTime();
    if (!(step > 0)) return;
    std::vector<std::function<void()>> over; // called at the end, because they may start new flights
    for (Flying& flight : s->flying) {
        flight.Step(step);
        if (flight.hasArrived && flight.onArrival) over.push_back(std::move(flight.onArrival));
    }
    for (Falling& thrown : s->thrown) {
        thrown.Step(step);
        if (thrown.hasLanded && thrown.onLanding)
            over.push_back([onLanding = std::move(thrown.onLanding), where = thrown.place] { onLanding(where); });
    }
    std::erase_if(s->flying, [](const Flying& flight) { return flight.hasArrived; });
    std::erase_if(s->thrown, [](const Falling& thrown) { return thrown.hasLanded; });
    std::ranges::for_each(over, &Tell);
}

void Flights::Reset()
{
    for (Flying& flight : s->flying) flight.End();
    *s = {};
}
int Flights::Count() { return static_cast<int>(s->flying.size() + s->thrown.size()); }

} // namespace kelmor
