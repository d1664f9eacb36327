#include "assets/characters/BakedPlayers.h"

#include "assets/characters/BakedControllers.h"
#include "engine/Engine.h"
#include "engine/Numbers.h"
#include "engine/Object.h"

#include <cmath>

namespace kelmor
{

void BakedPlayer::Describe(Type<Self>& type) { type.Fields<&Self::config>(); }

void BakedPlayer::Advance(float seconds)
{
    if (m_controller) m_controller->Step();
    Step(seconds);
}

void BakedPlayer::Announce(const AnimationClip::Event& event)
{
    AnimationPlayer::Announce(eventReciever ? *eventReciever : GetObject(), event);
}

// ---- for crowds

static double Wrapped(double offset, double length)
{
    if (length <= 0) return 0;
    const double rest = std::fmod(offset, length);
    return rest < 0 ? rest + length : rest;
}

void GIAnimationUnified::Play(const AnimationClip& clip, float offset)
{
    m_current = &clip;
    m_animTime = offset;
    m_finishTime = m_speed > kStopped ? Clock::Game() + (clip.length - Wrapped(offset, clip.length)) / m_speed : 0;
}

void GIAnimationUnified::ChangeSpeed(float speed)
{
    if (speed == m_speed) return;
    const double length = m_current ? m_current->length : 0;
    if (speed <= kStopped)
        m_finishTime = 0;
    else if (m_speed > kStopped)
        m_finishTime += length / speed - length / m_speed;
    else
        m_finishTime = Clock::Game() + length / speed;
    m_speed = speed;
}

AnimationPlayer::Moment GIAnimationUnified::Now() const
{
    return {m_current, m_current ? static_cast<float>(Wrapped(m_animTime, m_current->length)) : 0};
}

void GIAnimationUnified::Step(float seconds)
{
    if (!m_current || m_isFrozen || m_speed <= kStopped || seconds <= 0) return;
    const AnimatorControllerPtr keeps = config; // keeps it alive, because a listener may replace it
    const AnimationClip& clip = *m_current;
    const double from = m_animTime, length = clip.length;
    constexpr double kRounding = 1e-6;
    if (m_finishTime > 0 && Clock::Game() >= m_finishTime - kRounding) {
        m_finishTime += length / m_speed;
        OnAnimationFinished();
    }
    const auto tell = [this](const AnimationClip::Event& event) { Announce(event); };
    double begin = from, to = from + static_cast<double>(seconds) * m_speed;
    for (; to > length + kRounding; to -= length, begin = 0) clip.Between(begin, length, tell);
    clip.Between(begin, to, tell);
    if (m_current == &clip && m_animTime == from) m_animTime = to;
}

// ---- frame by frame

void KMeshAnimator::Describe(Type<Self>& type) { type.Fields<&Self::playbackFPS, &Self::bakedFPS>(); }

void KMeshAnimator::Enabled()
{
    BakedPlayer::Enabled();
    if (!m_current && config && !config->clips.empty()) Play(config->clips.front());
}

void KMeshAnimator::Disabled()
{
    BakedPlayer::Disabled();
    m_current = nullptr;
    m_goesBack = false;
    m_queue.clear();
}

void KMeshAnimator::Play()
{
    m_isPaused = false;
    m_elapsedTime = 0;
}

void KMeshAnimator::Play(const AnimationClip& clip)
{
    if (m_current == &clip) return;
    m_queue.clear();
    m_current = &clip;
    m_frame = 0;
    m_goesBack = false;
    Play();
}

int KMeshAnimator::Frames() const { return std::max(Round<int>(m_current->length * bakedFPS), 1); }
float KMeshAnimator::PlayRatio() const { return m_current ? static_cast<float>(m_frame) / static_cast<float>(Frames()) : 0; }
AnimationPlayer::Moment KMeshAnimator::Now() const
{
    if (!m_current) return {};
    const int frame = std::clamp(m_frame, 0, Frames() - 1);
    return {m_current, static_cast<float>(frame - frame % s_frameInterval) / bakedFPS};
}

void KMeshAnimator::FireEvents(int from, int to)
{
    const AnimationClip& clip = *m_current;
    for (int frame = from;; frame += from <= to ? 1 : -1) {
        for (const AnimationClip::Event& event : clip.events)
            if (std::min(Round<int>(event.time * bakedFPS), Frames() - 1) == frame) Announce(event);
        if (frame == to || m_current != &clip) return;
    }
}

bool KMeshAnimator::EndsHere()
{
    const AnimationClip* clip = m_current;
    OnAnimationFinished();
    if (m_current != clip) return true; // a listener has selected another clip
    if (m_queue.empty()) return false;
    const Name next = m_queue.front();
    std::vector<Name> rest(m_queue.begin() + 1, m_queue.end());
    if (const AnimationClip* found = config ? config->Clip(next) : nullptr) Play(*found);
    m_queue = std::move(rest);
    return true;
}

void KMeshAnimator::Step(float seconds)
{
    if (!m_current || m_isPaused || m_speed <= kStopped || m_current->pace == 0 || bakedFPS <= 0) return;
    const AnimatorControllerPtr keeps = config;
    m_elapsedTime += seconds * m_speed;
    const float pace = std::abs(m_current->pace), interval = 1 / bakedFPS / pace;
    constexpr float kRounding = 1e-4f;
    if (m_elapsedTime / interval < 1 - kRounding || pace * m_elapsedTime * static_cast<float>(playbackFPS) < 1 - kRounding)
        return;

    int steps = Round<int>(m_elapsedTime / interval);
    m_elapsedTime -= interval * static_cast<float>(steps);
    if (m_current->pace < 0) steps = -steps;
    if (m_goesBack) steps = -steps;
    const int previous = m_frame, count = Frames();
    int frame = previous + steps;
    if (m_current->swings && (frame < 0 || frame >= count)) {
        const int reflected = frame < 0 ? -frame : 2 * count - 2 - frame;
        frame = std::clamp(reflected, 0, count - 1);
        // Otherwise it has passed both ends, so the direction remains the same.
        if (frame == reflected) m_goesBack = !m_goesBack;
    }
    m_frame = frame;
    bool hasWrapped = false;
    if (frame >= count) {
        if (EndsHere() || !m_current->loops) return;
        frame %= count;
        hasWrapped = true;
    }
    if (frame < 0) {
        if (EndsHere() || !(m_current->loops || m_current->swings)) return;
        frame = std::max(frame + count, 0);
    }
    m_frame = frame;
    if (!hasWrapped) return FireEvents(previous + 1, frame);
    const AnimationClip* clip = m_current;
    if (previous < count - 1) FireEvents(previous + 1, count - 1);
    if (m_current == clip) FireEvents(0, frame);
}

} // namespace kelmor
