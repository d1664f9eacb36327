#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"

namespace kelmor
{

// The picture in which somebody shows an ability. The battle knows how: a layout names its component.
class IAbilityPreview
{
public:
    virtual ~IAbilityPreview() = default;
    virtual void CreateHero(std::string model, std::string awakeningType, std::string ability) = 0;
    virtual void FireAbility() = 0; // as soon as all have come; one cast at a time
    virtual bool IsPlaying() const = 0;
    Event<> onFinished;
};

// The window in which he does so. It closes by itself a moment after the cast.
//     abilityWindow->Preview(hero.model, hero.awakeningType, ability.name);
class UIAbilityWindow : public Component
{
    COMPONENT(UIAbilityWindow)
    Ref<UITexture> uiTexture;
    Ref<UIButton> buttonClose;
    static constexpr double HIDE_ABILITY_WINDOW_DELAY = 0.5;

    void Preview(const std::string& model, const std::string& awakeningType, const std::string& ability);
    bool IsPlaying() const;
    void Vanish();

protected:
    void Created() override;

private:
    IAbilityPreview* Stage() const { return uiTexture->GetObject().Get<IAbilityPreview>(); }
    void Finished() { Later(HIDE_ABILITY_WINDOW_DELAY, &Self::Vanish); }
};

} // namespace kelmor
