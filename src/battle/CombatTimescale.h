#pragma once

namespace kelmor
{

// How fast the game runs during a battle: a smooth way up and down for abilities, the player's double speed, and catching up
// with a broadcast. CombatTimebase has it, and passes on what others ask for.
class CombatTimescale
{
public:
    void RequestSpeedup(float scale, bool use2XInBattle);
    void RequestSpeedupFinish(bool finish2XInBattle);
    void LastBlow();
    void TvSyncOn();
    void TvSyncOff();
    void Reset();
    void Update();

private:
    enum class State
    {
        Idle,
        Speedup, // on the way up
        Fast,
        Slow, // on the way down
        BattleFast,
        TvSync
    };
    bool Ramp(float from, float to); // true at its end

    State m_state = State::Idle;
    float m_baseScale = 1, m_speedupScale = 2, m_slowStartScale = 1;
    float m_elapsed = 0; // seconds of the way
};

} // namespace kelmor
