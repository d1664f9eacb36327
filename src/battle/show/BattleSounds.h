#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <set>
#include <string>

namespace kelmor
{

struct CombatNews;

// What a battle sounds like as a whole, beside its abilities: its music, the din over the field, feet on the march, and who is
// hit.
class BattleSounds : public Singleton<BattleSounds>
{
    PLAIN_COMPONENT(BattleSounds)
public:
    static void Enable(bool atOnce = false); // else a moment after the fight has begun
    static void Disable();
    // So that the first blow is heard when it falls. With names of abilities' sounds; those of armies are known.
    static void Preload(const std::set<std::string, std::less<>>& sounds);

private:
    Process BeginLater();
    void Begin();
    void Hear(const CombatNews& news);
    Process m_beginning;
};

} // namespace kelmor
