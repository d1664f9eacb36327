#pragma once

namespace kelmor
{

// The speed of the game during a battle: it changes smoothly for abilities; the player can choose double speed; a viewer
// catches up with a broadcast. Used through CombatTimebase.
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
        Speedup, // becoming faster
        Fast,
        Slow, // returning to the usual speed
        BattleFast,
        TvSync
    };
    bool Ramp(float from, float to); // returns true once `to` is reached

    State m_state = State::Idle;
    float m_baseScale = 1, m_speedupScale = 2, m_slowStartScale = 1;
    float m_elapsed = 0; // seconds since the change began
};

} // namespace kelmor
