#pragma once

#include "engine/AnimationPlayer.h"

namespace kelmor
{

// Animates a model with a controller: states play clips, and parameters cause the transitions between states. A transition
// takes effect at once, including the events of the new clip; only the picture blends over.
//     static const Name kMoveStart{"MoveStart"};
//     animator.SetTrigger(kMoveStart);
// Each frame first tests the transitions and takes at most one, then advances the time. Activating the object restarts it.
class Animator : public AnimationPlayer, public AnimationDriver
{
    COMPONENT(Animator)

    AnimatorControllerPtr controller; // set by layouts; code calls SetController
    bool sendsEvents = true;
    void SetController(AnimatorControllerPtr next);

    Name State(int layer = 0) const;
    void Play(Name state, int layer = 0); // restarts the state if it is the current one; ignores unknown states
    void Apply() { Advance(0); }          // applies the parameters without advancing the time
    void SetWhole(Name number, int value) { SetFloat(number, static_cast<float>(value)); }

    float Speed() const override { return m_speed; }
    void SetSpeed(float speed) override { m_speed = speed; }
    bool IsState(Name state, int layer) const override { return state && State(layer) == state; }
    void SetTrigger(Name trigger) override { Set(trigger, 1); }
    void ResetTrigger(Name trigger) override { Set(trigger, 0); }
    void SetBool(Name flag, bool value) override { Set(flag, value); }
    bool GetBool(Name flag) const override { return Get(flag) != 0; }
    void SetFloat(Name number, float value) override { Set(number, value); }
    float GetFloat(Name number) const override { return Get(number); }
    std::string Diagnosis() const override;
    int Precedence() const override { return 2; }
    Moment Now() const override;

protected:
    void Advance(float seconds) override;
    void Enabled() override;
    void Disabled() override;

private:
    using Way = AnimatorController::Way;
    struct Layer
    {
        int state = -1;
        double time = 0;
        std::uint32_t play = 0; // changes at each entry
        bool isOver = false;
    };
    void Restart();
    void Set(Name parameter, float value);
    float Get(Name parameter) const;
    const AnimatorController::State& StateOf(std::size_t layer) const;
    const AnimationClip* ClipOf(std::size_t layer) const;
    void Enter(std::size_t layer, int state); // its events may cause another transition or replace the controller
    bool Holds(std::size_t layer, const Way& way) const;
    bool Take(std::size_t layer, const Way& way); // if its conditions are met
    bool TryWays(std::size_t layer);
    void Advance(std::size_t layer, double seconds);

    std::vector<float> m_values; // values of the controller's parameters
    std::vector<Layer> m_layers;
    std::uint32_t m_plays = 0;
    float m_speed = 1;
    bool m_isInitialized = false; // set when first enabled; calls before that are ignored
    bool m_startsAnew = true;
};

} // namespace kelmor
