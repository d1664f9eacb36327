#include "engine/Animator.h"

#include "engine/Object.h"

#include <algorithm>

namespace kelmor
{

void Animator::Describe(Type<Self>& type) { type.Fields<&Self::controller, &Self::sendsEvents>(); }

void Animator::SetController(AnimatorControllerPtr next)
{
    controller = std::move(next);
    if (m_isInitialized) Restart();
}

void Animator::Enabled()
{
    m_isInitialized = true;
    if (std::exchange(m_startsAnew, false)) Restart();
    AnimationPlayer::Enabled();
}

void Animator::Disabled()
{
    AnimationPlayer::Disabled();
    m_startsAnew = !GetObject().IsActive(); // if only the component is disabled, it continues later
}

void Animator::Restart()
{
    m_values.assign(controller ? controller->parameters.size() : 0, 0);
    m_layers.assign(controller ? controller->layers.size() : 0, {});
    for (std::size_t layer = 0; layer < m_layers.size(); ++layer)
        if (!controller->layers[layer].states.empty()) Enter(layer, 0);
}

// ---- parameters

void Animator::Set(Name parameter, float value)
{
    const int place = m_isInitialized && controller ? controller->Parameter(parameter) : -1;
    if (place >= 0) m_values[static_cast<std::size_t>(place)] = value;
}

float Animator::Get(Name parameter) const
{
    const int place = m_isInitialized && controller ? controller->Parameter(parameter) : -1;
    return place >= 0 ? m_values[static_cast<std::size_t>(place)] : 0;
}

// ---- states

const AnimatorController::State& Animator::StateOf(std::size_t layer) const
{
    return controller->layers[layer].states[static_cast<std::size_t>(m_layers[layer].state)];
}

const AnimationClip* Animator::ClipOf(std::size_t layer) const
{
    const int clip = StateOf(layer).clip;
    return clip < 0 ? nullptr : &controller->clips[static_cast<std::size_t>(clip)];
}

Name Animator::State(int layer) const
{
    const auto place = static_cast<std::size_t>(layer);
    return place < m_layers.size() && m_layers[place].state >= 0 ? StateOf(place).name : Name();
}

AnimationPlayer::Moment Animator::Now() const
{
    if (!State()) return {};
    return {ClipOf(0), static_cast<float>(m_layers.front().time)};
}

void Animator::Play(Name state, int layer)
{
    if (!State(layer)) return;
    const auto& states = controller->layers[static_cast<std::size_t>(layer)].states;
    const auto found = std::ranges::find(states, state, &AnimatorController::State::name);
    if (found != states.end()) Enter(static_cast<std::size_t>(layer), static_cast<int>(found - states.begin()));
}

void Animator::Enter(std::size_t layer, int state)
{
    const AnimatorControllerPtr current = controller;
    if (m_layers[layer].state >= 0)
        for (const auto& behaviour : StateOf(layer).behaviours) behaviour->Left(*this);
    if (controller != current) return;
    m_layers[layer] = {state, 0, ++m_plays, false};
    for (const auto& behaviour : current->layers[layer].states[static_cast<std::size_t>(state)].behaviours)
        behaviour->Entered(*this);
}

bool Animator::Holds(std::size_t layer, const Way& way) const
{
    using Is = AnimatorController::Test::Is;
    return std::ranges::all_of(way.tests, [&](const AnimatorController::Test& test) {
        const float value = test.is == Is::Over ? 0 : m_values[static_cast<std::size_t>(test.parameter)];
        switch (test.is) {
        case Is::Set:
            return value != 0;
        case Is::NotSet:
            return value == 0;
        case Is::Equal:
            return value == test.value;
        case Is::Above:
            return value > test.value;
        case Is::Below:
            return value < test.value;
        case Is::Over:
            return m_layers[layer].isOver;
        }
        return false;
    });
}

bool Animator::Take(std::size_t layer, const Way& way)
{
    if (!Holds(layer, way)) return false;
    for (const AnimatorController::Test& test : way.tests)
        if (test.parameter >= 0 &&
            controller->parameters[static_cast<std::size_t>(test.parameter)].kind == AnimatorController::Kind::Trigger)
            m_values[static_cast<std::size_t>(test.parameter)] = 0;
    Enter(layer, way.to);
    return true;
}

bool Animator::TryWays(std::size_t layer)
{
    const AnimatorController::State& state = StateOf(layer);
    if (state.leavesByAny)
        for (const Way& way : controller->layers[layer].fromAny)
            if ((way.byTrigger || way.to != m_layers[layer].state) && Take(layer, way)) return true;
    return std::ranges::any_of(state.ways, [&](const Way& way) { return Take(layer, way); });
}

// ---- time

void Animator::Advance(float seconds)
{
    const AnimatorControllerPtr current = controller;
    for (std::size_t layer = 0; layer < m_layers.size() && controller == current; ++layer) {
        if (m_layers[layer].state < 0) continue;
        TryWays(layer);
        if (m_speed > kStopped && seconds > 0 && controller == current) Advance(layer, static_cast<double>(seconds) * m_speed);
    }
}

void Animator::Advance(std::size_t layer, double seconds)
{
    const AnimatorControllerPtr current = controller; // keeps it alive, because a handler of an event may replace it
    constexpr int kMostCycles = 100;                  // a long stall doesn't repeat everything that was missed
    for (int cycle = 0; seconds > 0 && cycle < kMostCycles; ++cycle) {
        const AnimationClip* clip = ClipOf(layer);
        if (!clip) return;
        const std::uint32_t play = m_layers[layer].play;
        const auto isSame = [&] { return IsAlive() && controller == current && m_layers[layer].play == play; };

        constexpr double kRounding = 1e-6;
        const double from = m_layers[layer].time, rest = clip->length - from;
        const bool ends = seconds >= rest - kRounding;
        const double to = ends ? clip->length : from + seconds;
        seconds = ends ? std::max(seconds - rest, 0.0) : 0;
        m_layers[layer].time = to;
        if (sendsEvents)
            clip->Between(from, to, [&](const AnimationClip::Event& event) {
                if (isSame()) Announce(GetObject(), event);
            });
        if (!isSame()) return;
        for (const auto& behaviour : StateOf(layer).behaviours)
            behaviour->Updated(*this, static_cast<float>(to / clip->length), clip->length);
        if (!ends || !isSame()) return;

        // All events of the clip have been sent. Take a transition if there is one; otherwise restart or stop.
        m_layers[layer].isOver = true;
        const bool leads = std::ranges::any_of(StateOf(layer).ways, [&](const Way& way) { return Take(layer, way); });
        if (leads && controller != current) return;
        if (leads) continue;
        if (!clip->loops) return;
        m_layers[layer].isOver = false;
        m_layers[layer].time = 0;
    }
}

std::string Animator::Diagnosis() const
{
    if (!GetObject().IsActive()) return "Animator is not active - Error";
    return IsEnabled() ? "Animator - ok" : "Animator is not enabled - Error";
}

} // namespace kelmor
