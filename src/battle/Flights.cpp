#include "battle/Flights.h"

#include "battle/Battle.h"
#include "battle/CombatTimebase.h"
#include "battle/ICombatObject.h"
#include "config/Session.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>
#include <vector>

namespace kelmor
{
namespace
{
Session<std::vector<Flight>> s_flights;
const BattleWork s_work{BattleStep::Flights, &Flights::Update, &Flights::Reset};

void Carry(const Flight& flight)
{
    flight.body->SetLocalPosition(flight.place);
    if (flight.share >= 1) flight.body->Destroy();
}
} // namespace

void Flights::Launch(Flight flight)
{
    flight.place = flight.from;
    s_flights->push_back(std::move(flight));
}

void Flights::Update()
{
    const float step = CombatTimebase::DeltaTime();
    if (!(step > 0)) return;
    std::vector<std::function<void()>> arrived;
    for (Flight& flight : *s_flights) {
        if (flight.target && flight.target->ICO_IsAlive()) flight.to = flight.target->ICO_Center();
        const Vec3 way = flight.to - flight.from;
        // In an arc the speed along the ground is less.
        const float forward = flight.speed * std::cos(glm::radians(flight.angle));
        const float length = glm::length(Vec3(way.x, flight.angle == 0 ? way.y : 0, way.z));
        flight.share = length > 0 && forward > 0 ? std::min(flight.share + forward * step / length, 1.0f) : 1;
        flight.place = flight.from + way * flight.share;
        flight.place.y += length * std::tan(glm::radians(flight.angle)) * flight.share * (1 - flight.share);
        if (flight.body) Carry(flight);
        if (flight.share >= 1) arrived.push_back(std::move(flight.onArrival));
    }
    std::erase_if(*s_flights, [](const Flight& flight) { return flight.share >= 1; });
    for (const auto& onArrival : arrived) // they may launch others
        if (onArrival) onArrival();
}

void Flights::Reset()
{
    for (const Flight& flight : *s_flights)
        if (flight.body) flight.body->Destroy();
    s_flights->clear();
}
int Flights::Count() { return static_cast<int>(s_flights->size()); }

} // namespace kelmor
