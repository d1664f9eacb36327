#pragma once

#include "assets/Effects.h"
#include "assets/ModelSlot.h"
#include "engine/Process.h"
#include "engine/ui/UIButton.h"
#include "ui/stage/UISceneView.h"

namespace kelmor
{

struct AbilityData;
struct AbilityDataPayload;

// A hero who shows what one of his abilities does, to a few who stand about. What is seen and heard is what a battle shows.
class UIAbilityStage : public UISceneView
{
    PLAIN_COMPONENT(UIAbilityStage)
    void CreateHero(std::string model, std::string awakeningType, std::string ability);
    void FireAbility(); // as soon as all have come; one cast at a time
    bool IsPlaying() const { return m_isPlaying; }
    Event<> onFinished;

protected:
    void Disabled() override;

private:
    Process Cast();
    Process Fly(std::string effect, Ref<Object> to, const AbilityDataPayload& payload);
    void Execute(const AbilityDataPayload& payload);
    void Strike(Object& whom, const AbilityDataPayload& payload);
    void Place(std::size_t who, const std::string& model, const Vec3& where, float faces, bool isEnemy);
    void Stage(const AbilityData& ability);
    bool IsReady() const;
    void UnloadCharacter();

    std::string m_model, m_awakeningType, m_ability;
    std::vector<Ref<ModelSlot>> m_actors; // he is the first one
    std::vector<EffectHandle> m_lasting;
    std::size_t m_friends = 0, m_enemies = 0;
    bool m_isPlaying = false;
};

// The window in which he does so. It closes by itself a moment after the cast.
//     abilityWindow->Preview(hero.model, hero.awakeningType, ability.name);
class UIAbilityWindow : public Component
{
    COMPONENT(UIAbilityWindow)
    Ref<UIAbilityStage> uiTexture;
    Ref<UIButton> buttonClose;
    static constexpr double HIDE_ABILITY_WINDOW_DELAY = 0.5;

    void Preview(const std::string& model, const std::string& awakeningType, const std::string& ability);
    bool IsPlaying() const { return IsActive() && uiTexture->IsPlaying(); }
    void Vanish();

protected:
    void Created() override { On(uiTexture->onFinished, &Self::Finished); }

private:
    void Finished() { Later(HIDE_ABILITY_WINDOW_DELAY, &Self::Vanish); }
};

} // namespace kelmor
