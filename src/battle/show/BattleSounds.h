#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <set>
#include <string>

namespace kelmor
{

struct CombatNews;

// The general sounds of a battle, besides those of abilities: music, battle noise, marching and hits.
class BattleSounds : public Singleton<BattleSounds>
{
    PLAIN_COMPONENT(BattleSounds)
public:
    static void Enable(bool atOnce = false); // else a moment after the fight has begun
    static void Disable();
    // Loads sounds in advance, so that the first one isn't late. `sounds` are those of abilities; those of armies are always
    // loaded.
    static void Preload(const std::set<std::string, std::less<>>& sounds);

private:
    Process BeginLater();
    void Begin();
    void Hear(const CombatNews& news);
    Process m_beginning;
};

} // namespace kelmor
