#include "battle/CombatTimescale.h"

#include "core/GameCore.h"
#include "engine/Engine.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
namespace
{
constexpr float kTransitionTime = 0.3f, kTvSyncScale = 10;

float Scale() { return static_cast<float>(Clock::TimeScale()); }
} // namespace

bool CombatTimescale::Ramp(float from, float to)
{
    if (GameCore::IsPaused()) return false;
    m_elapsed += static_cast<float>(Clock::Frame());
    Clock::SetTimeScale(std::lerp(from, to, std::min(m_elapsed / kTransitionTime, 1.0f)));
    return m_elapsed >= kTransitionTime;
}

void CombatTimescale::Update()
{
    switch (m_state) {
    case State::Speedup:
        if (Ramp(m_baseScale, m_speedupScale)) m_state = State::Fast;
        break;
    case State::Slow:
        if (Ramp(m_slowStartScale, m_baseScale)) m_state = State::Idle;
        break;
    case State::BattleFast:
        if (!GameCore::IsPaused()) Clock::SetTimeScale(m_speedupScale);
        break;
    case State::TvSync:
        Clock::SetTimeScale(kTvSyncScale);
        break;
    default:
        break;
    }
}

void CombatTimescale::RequestSpeedup(float scale, bool use2XInBattle)
{
    if (GameCore::IsPaused() || Scale() >= scale) return;
    switch (m_state) {
    case State::Idle:
        m_baseScale = static_cast<float>(GameCore::BaseTimescale());
        m_elapsed = 0;
        m_state = use2XInBattle ? State::BattleFast : State::Speedup;
        break;
    case State::Slow:
        Clock::SetTimeScale(scale);
        m_state = use2XInBattle ? State::BattleFast : State::Fast;
        break;
    default:
        if (m_state == State::BattleFast || !use2XInBattle) return;
        m_state = State::BattleFast;
    }
    m_speedupScale = scale;
}

void CombatTimescale::RequestSpeedupFinish(bool finish2XInBattle)
{
    if (m_state != State::Speedup && m_state != State::Fast && !(m_state == State::BattleFast && finish2XInBattle)) return;
    m_state = State::Slow;
    const bool isPaused = GameCore::IsPaused();
    m_slowStartScale = isPaused ? m_baseScale : Scale();
    if (!isPaused) m_elapsed = 0;
}

void CombatTimescale::LastBlow()
{
    constexpr float kSlow = 0.2f;
    if (GameCore::IsPaused() || m_state == State::TvSync) return;
    if (m_state == State::Idle) m_baseScale = static_cast<float>(GameCore::BaseTimescale());
    m_state = State::Slow;
    m_slowStartScale = kSlow;
    m_elapsed = 0;
}

void CombatTimescale::TvSyncOn()
{
    m_state = State::TvSync;
    Clock::SetTimeScale(kTvSyncScale);
}

void CombatTimescale::TvSyncOff()
{
    m_state = State::Idle;
    Clock::SetTimeScale(1);
}

void CombatTimescale::Reset()
{
    if (m_state != State::Idle) Clock::SetTimeScale(m_baseScale);
    m_state = State::Idle;
}

} // namespace kelmor
