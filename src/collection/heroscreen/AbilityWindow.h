#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"

namespace kelmor
{

// A picture in which a hero casts an ability. Implemented by the battle; the template names the component.
class IAbilityPreview
{
public:
    virtual ~IAbilityPreview() = default;
    virtual void CreateHero(std::string model, std::string awakeningType, std::string ability) = 0;
    virtual void FireAbility() = 0; // waits until the models have been loaded; one cast at a time
    virtual bool IsPlaying() const = 0;
    Event<> onFinished;
};

// The window with this picture. It closes shortly after the cast.
//     abilityWindow->Preview(hero.model, hero.awakeningType, ability.name);
// The player can enlarge it to the whole screen. Then the hero is shown for a while before the cast.
class UIAbilityWindow : public Component
{
    COMPONENT(UIAbilityWindow)
    Ref<UISurface> frame;
    Ref<UITexture> uiTexture;
    Ref<UIButton> buttonClose, buttonFullscreen;
    static constexpr const char* PREFS_KEY_FULLSCREEN = "AbilityWindowFullscreen";
    static constexpr double HIDE_ABILITY_WINDOW_DELAY = 0.5;

    void Preview(const std::string& model, const std::string& awakeningType, const std::string& ability);
    bool IsPlaying() const;
    void Vanish();

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;

private:
    IAbilityPreview* Stage() const { return uiTexture->GetObject().Get<IAbilityPreview>(); }
    static bool Fullscreen();
    void SwitchFullscreen();
    void Fit();
    void Fire() { Stage()->FireAbility(); }
    void Finished() { Later(HIDE_ABILITY_WINDOW_DELAY, &Self::Vanish); }
    Vec3 m_place{0};
    Vec2 m_size{0}, m_fits{0}; // of the frame: the initial size and the current one
};

} // namespace kelmor
