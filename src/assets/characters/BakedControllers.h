#pragma once

#include "assets/characters/BakedPlayers.h"
#include "engine/Object.h"

#include <array>

// Models with baked movements take the same orders as others. These choose the clips for them, by the clips' names: those of
// the states below; DefaultAttack, Locomotion and Die may be followed by others whose names go on (Die2), of which one is
// drawn, or, of the steps, the one that suits the speed.
namespace kelmor
{

class BakedController : public Component, public AnimationDriver
{
    PLAIN_COMPONENT(BakedController)

    void Initialize(BakedPlayer& player);
    Name State() const { return m_state; }
    void Step(); // before time passes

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
    bool CheckTrigger(Name trigger); // uses it up
    float PlayRatio() const { return m_player ? m_player->PlayRatio() : 0; }

protected:
    void Enabled() override; // forgets all orders and begins anew
    virtual Name Start() const = 0;
    virtual void Enter(Name state) = 0;
    virtual void Stay(Name state) = 0; // in each frame
    virtual void ClipEnded(Name state) = 0;
    void Transition(Name state);              // also into the same one
    bool Play(Name clip);                     // false: there is none
    bool PlayOneOf(Name clips);               // drawn
    void PlayByPace(Name clips, float ratio); // from slow to fast; the one that plays goes on
    bool HasClip(Name clip) const { return m_player && m_player->config && m_player->config->Clip(clip); }

private:
    // One store for all: a trigger and a flag of one name are the same.
    struct Order
    {
        Name name;
        bool isNumber;
        float value;
    };
    void Store(Name name, bool isNumber, float value);
    float Read(Name name, bool isNumber) const; // 0: never set, or as the other kind
    struct Group                                // of clips whose names begin alike
    {
        Name first;
        std::vector<const AnimationClip*> clips;
    };
    const std::vector<const AnimationClip*>& ClipsOf(Name first);
    void ClipEnds() { ClipEnded(m_state); }

    std::vector<Order> m_orders;
    std::vector<Group> m_groups;
    AnimatorControllerPtr m_config; // whose clips these are
    Ref<BakedPlayer> m_player;
    const AnimationClip* m_playing = nullptr;
    Name m_state;
};

// In battle.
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

// In the city's streets.
class CityMoves : public BakedController
{
    PLAIN_COMPONENT(CityMoves)

protected:
    Name Start() const override;
    void Enter(Name state) override { Play(state); }
    void Stay(Name state) override;
    void ClipEnded(Name state) override;
};

// What differs between the two kinds of players.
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
class MeshAnimatorControllerCity final : public CityMoves // stands until it is told to walk
{
    PLAIN_COMPONENT(MeshAnimatorControllerCity)
    std::string Diagnosis() const override { return "Mesh Animator Controller - ok"; }
    int Precedence() const override { return 1; }

protected:
    Name Start() const override { return "Idle"; }
};

// On a model whose frames are shown one by one, until its controller is made.
class MeshAnimatorAdapter : public Component
{
    COMPONENT(MeshAnimatorAdapter)
    Ref<KMeshAnimator> animator;
    AnimatorControllerPtr config; // the animator's, unless there is another one for this place
    void CreateController(bool forCombat);

protected:
    void Started() override { Destroy(); }
};

} // namespace kelmor
