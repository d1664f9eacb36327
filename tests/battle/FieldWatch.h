#pragma once

#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/army/Army.h"
#include "engine/Geometry.h"

#include <algorithm>
#include <deque>
#include <map>

namespace kelmor
{

// Measures mistakes of the AI: armies that stand idle although there are enemies, and armies that keep changing their
// direction.
//     auto& watch = Object::Make("watch").Add<FieldWatch>();
//     arena.Run();
//     EXPECT_LT(watch.longestIdle, 5);
class FieldWatch : public Component
{
    PLAIN_COMPONENT(FieldWatch)
    static constexpr float kMemory = 3; // seconds

    float longestIdle = 0; // seconds
    int mostTurns = 0;     // back, within the memory
    float walked = 0;      // by all together
    float pressed = 0;     // seconds in which an army pushed past a standing one
    float through = 0;     // seconds in which an army walked through another one

protected:
    void Update() override
    {
        const float step = CombatTimebase::DeltaTime(), now = CombatTimebase::TotalTime();
        if (step <= 0) return;
        for (const Army* army : CombatObjMgr::GetAllArmies()) {
            Track& track = m_tracks[army->ICO_Id];
            const Vec3 way = army->Position() - std::exchange(track.place, army->Position());
            const bool isBusy =
                !army->IsAlive() || !army->IsIdle() || army->ICO_IsTower() || !Battlefield::HasEnemies(army->ICO_Team);
            track.idle = isBusy ? 0 : track.idle + step;
            longestIdle = std::max(longestIdle, track.idle);
            if (now <= step || glm::length(way) < 0.01f) continue;
            walked += glm::length(way);
            float nearest = 100;
            for (const Army* other : CombatObjMgr::GetAllArmies())
                if (other != army && other->IsAlive() && !other->IsMoving())
                    nearest = std::min(nearest, glm::distance(other->Position(), army->Position()));
            if (nearest < 3) pressed += step; // half an army's width
            if (nearest < 1.5f) through += step;
            if (glm::dot(Direction(way), Direction(std::exchange(track.way, way))) < -0.5f) track.turns.push_back(now);
            while (!track.turns.empty() && track.turns.front() < now - kMemory) track.turns.pop_front();
            mostTurns = std::max(mostTurns, static_cast<int>(track.turns.size()));
        }
    }

private:
    struct Track
    {
        Vec3 place{0}, way{0};
        float idle = 0;
        std::deque<float> turns;
    };
    std::map<int, Track> m_tracks; // by army
};

} // namespace kelmor
