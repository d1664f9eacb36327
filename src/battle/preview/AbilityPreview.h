#pragma once

#include "assets/Effects.h"
#include "assets/ModelSlot.h"
#include "collection/heroscreen/AbilityWindow.h"
#include "engine/Process.h"
#include "proto/ability.pb.h"
#include "ui/stage/UISceneView.h"

namespace kelmor
{

struct AbilityData;
struct AbilityDataPayload;

// A hero shows what one of his abilities does, to a few who stand about. No battle is involved: his own movement tells when its
// effects come, when its missiles fly and when its sounds are heard. A finger walks round them, the
// mouse's wheel brings one nearer.
class AbilityPreview : public UISceneView, public IAbilityPreview
{
    COMPONENT(AbilityPreview)
    void CreateHero(std::string model, std::string awakeningType, std::string ability) override;
    void FireAbility() override;
    bool IsPlaying() const override { return m_isPlaying; }

    void CastEvent(); // told by his movement
    void ExecuteEvent();
    int Struck() const; // how many it has reached

protected:
    void Disabled() override;
    void SizeChanged() override;

private:
    struct Actor
    {
        Ref<ModelSlot> slot;
        proto::AbilityTargetType side{}; // as the hero sees him
        bool isStruck = false;
    };
    Process Cast();
    void Release(const AbilityDataPayload& payload, std::size_t from, int link = 0);
    void GoOn(const AbilityDataPayload& payload, std::size_t from, int link);
    Object& Carry(const char* name, const std::string& effect);
    void Drop(const Ref<Object>& carried);
    Process Fly(const AbilityDataPayload& payload, std::size_t from, std::size_t to, int link);
    Process Roll(const AbilityDataPayload& payload);
    Process Burn(const AbilityDataPayload& payload);
    void Strike(std::size_t whom, const AbilityDataPayload& payload);
    void Play(const std::string& effect, Object& where);
    void Sound(const std::string& sound);
    void Arrange(const AbilityData& ability);
    void Place(std::size_t who, const std::string& model, const Vec3& where, proto::AbilityTargetType side);
    void Turn(const Vec2& pixels);
    void Zoom(const float& notches);
    void Look();
    std::vector<std::size_t> Targets(const AbilityDataPayload& payload) const;
    Object* Body(std::size_t who) const { return m_actors[who].slot->Model(); }
    bool IsReady() const;
    void UnloadCharacter();

    std::string m_model, m_awakeningType, m_ability;
    std::vector<Actor> m_actors; // he is the first one
    std::vector<EffectHandle> m_effects;
    float m_turned = 0, m_distance = 1; // degrees that the eye has gone round; how far it is, of the usual
    int m_underway = 0;                 // what flies, rolls or burns
    bool m_isAsked = false;             // he will begin as soon as all are there
    bool m_isPlaying = false, m_isExecuted = false;
};

} // namespace kelmor
