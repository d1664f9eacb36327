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

// A hero demonstrates an ability on a few other fighters. No battle is involved: events of the hero's animation start the
// effects, missiles and sounds. Dragging turns the camera, the mouse wheel zooms.
class AbilityPreview : public UISceneView, public IAbilityPreview
{
    COMPONENT(AbilityPreview)
    void CreateHero(std::string model, std::string awakeningType, std::string ability) override;
    void FireAbility() override;
    bool IsPlaying() const override { return m_isPlaying; }

    void CastEvent(); // called by the hero's animation
    void ExecuteEvent();
    int Struck() const; // number of targets that were hit

protected:
    void Disabled() override;
    void SizeChanged() override;
    std::optional<float> Quality() const override;

private:
    struct Actor
    {
        Ref<ModelSlot> slot;
        proto::AbilityTargetType side{}; // from the hero's point of view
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
    std::vector<Actor> m_actors; // the hero is the first one
    std::vector<EffectHandle> m_effects;
    float m_turned = 0, m_distance = 1; // degrees that the eye has gone round; how far it is, of the usual
    int m_underway = 0;                 // what flies, rolls or burns
    bool m_isAsked = false;             // the demonstration starts when all models are loaded
    bool m_isPlaying = false, m_isExecuted = false;
};

} // namespace kelmor
