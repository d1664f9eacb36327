#pragma once

#include "assets/characters/BakedPlayers.h"
#include "engine/Object.h"

#include <array>

// Controllers for models with baked movements. They select clips by name, so that these models can be controlled like others. A
// clip has the name of a state. For DefaultAttack, Locomotion and Die there can be several clips, such as Die2: one is chosen
// at random, or for Locomotion by speed.
namespace kelmor
{

class BakedController : public Component, public AnimationDriver
{
    PLAIN_COMPONENT(BakedController)

    void Initialize(BakedPlayer& player);
    Name State() const { return m_state; }
    void Step(); // called before the time advances

    float Speed() const override { return m_player ? m_player->Speed() : 0; }
    void SetSpeed(float speed) override
    {
        if (m_player && m_player->Speed() != speed) m_player->ChangeSpeed(speed);
    }
    bool IsState(Name state, int) const override { return state && state == m_state; }
    void SetTrigger(Name trigger) override { SetBool(trigger, true); }
    void ResetTrigger(Name trigger) override { SetBool(trigger, false); }
    void SetBool(Name flag, bool value) override { Store(flag, false, value); }
    bool GetBool(Name flag) const override { return Read(flag, false) != 0; }
    void SetFloat(Name number, float value) override { Store(number, true, value); }
    float GetFloat(Name number) const override { return Read(number, true); }
    bool CheckTrigger(Name trigger); // also resets it
    float PlayRatio() const { return m_player ? m_player->PlayRatio() : 0; }

protected:
    void Enabled() override; // resets all parameters and restarts
    virtual Name Start() const = 0;
    virtual void Enter(Name state) = 0;
    virtual void Stay(Name state) = 0; // called each frame in this state
    virtual void ClipEnded(Name state) = 0;
    void Transition(Name state);              // also restarts the current state
    bool Play(Name clip);                     // false if there is no such clip
    bool PlayOneOf(Name clips);               // selects one at random
    void PlayByPace(Name clips, float ratio); // clips from slow to fast; the current clip continues if it still fits
    bool HasClip(Name clip) const { return m_player && m_player->config && m_player->config->Clip(clip); }

private:
    // Triggers and flags share their storage, so those with the same name are identical.
    struct Order
    {
        Name name;
        bool isNumber;
        float value;
    };
    void Store(Name name, bool isNumber, float value);
    float Read(Name name, bool isNumber) const; // 0 if it was never set or has the other type
    struct Group                                // clips whose names have the same beginning
    {
        Name first;
        std::vector<const AnimationClip*> clips;
    };
    const std::vector<const AnimationClip*>& ClipsOf(Name first);
    void ClipEnds() { ClipEnded(m_state); }

    std::vector<Order> m_orders;
    std::vector<Group> m_groups;
    AnimatorControllerPtr m_config; // the controller that contains the clips
    Ref<BakedPlayer> m_player;
    const AnimationClip* m_playing = nullptr;
    Name m_state;
};

// For battles.
class CombatMoves : public BakedController
{
    PLAIN_COMPONENT(CombatMoves)

protected:
    Name Start() const override;
    void Enter(Name state) override;
    void Stay(Name state) override;
    void ClipEnded(Name state) override;

private:
    bool CheckForCommonTriggers();
};

// For the streets of the city.
class CityMoves : public BakedController
{
    PLAIN_COMPONENT(CityMoves)

protected:
    Name Start() const override;
    void Enter(Name state) override { Play(state); }
    void Stay(Name state) override;
    void ClipEnded(Name state) override;
};

// The differences between the two kinds of baked players.
class GIAnimatorControllerCombat final : public CombatMoves
{
    PLAIN_COMPONENT(GIAnimatorControllerCombat)
    std::string Diagnosis() const override { return "GI Animation Controller - ok"; }
    int Precedence() const override { return 0; }

protected:
    void Created() override { Initialize(*GetObject().Get<GIAnimationUnified>()); }
};
class GIAnimatorControllerCity final : public CityMoves
{
    PLAIN_COMPONENT(GIAnimatorControllerCity)
    std::string Diagnosis() const override { return "GI Animation Controller - ok"; }
    int Precedence() const override { return 0; }

protected:
    void Created() override { Initialize(*GetObject().Get<GIAnimationUnified>()); }
};
class MeshAnimatorControllerCombat final : public CombatMoves
{
    PLAIN_COMPONENT(MeshAnimatorControllerCombat)
    std::string Diagnosis() const override { return "Mesh Animator Controller - ok"; }
    int Precedence() const override { return 1; }
};
class MeshAnimatorControllerCity final : public CityMoves
{
    PLAIN_COMPONENT(MeshAnimatorControllerCity)
    std::string Diagnosis() const override { return "Mesh Animator Controller - ok"; }
    int Precedence() const override { return 1; }

protected:
    void Enabled() override; // walks from the first frame
    Name Start() const override { return "Idle"; }
};

// Creates the controller for a model with frame-by-frame animation.
class MeshAnimatorAdapter : public Component
{
    COMPONENT(MeshAnimatorAdapter)
    Ref<KMeshAnimator> animator;
    AnimatorControllerPtr config; // replaces the animator's own controller
    void CreateController(bool forCombat);

protected:
    void Started() override { Destroy(); }
};

} // namespace kelmor
