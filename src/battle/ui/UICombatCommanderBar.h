#pragma once

#include "battle/CombatObjMgr.h"
#include "battle/ui/UIEnergyGrid.h"
#include "battle/ui/UIHPBar.h"
#include "battle/ui/UILivePortrait.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "ui/Press.h"
#include "ui/StarRating.h"

namespace kelmor
{

// A glow round a card: "tap me".
class UIReadyRim : public UIWidget
{
    PLAIN_COMPONENT(UIReadyRim)

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 14; }
};

// The frame of a hero's picture.
class UIRankFrame : public UIWidget
{
    PLAIN_COMPONENT(UIRankFrame)
    void SetColor(const Color& color);

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    Color m_color = kWhite;
};

// One of the player's heroes: health, and the cost and readiness of the ability. A tap uses the ability.
class UICombatCommanderBarItem : public Component
{
    COMPONENT(UICombatCommanderBarItem)
    Ref<UIButton> button;
    Ref<UISprite> iconHero, iconAbility;
    Ref<UILivePortrait> iconHero3D; // shown while the ability is used
    Ref<UIRankFrame> iconFrame;
    Ref<StarRating> starRating; // where heroes rise in battle
    Ref<UIWidget> mask;         // what a lesson points at
    Ref<UIHPBar> hpBar;
    Ref<UIEnergyGrid> energyGrid;
    Ref<UIReadyRim> highlight;   // breathing
    Ref<UISurface> cooldownRoot; // shrinks during the cooldown
    Ref<UILabel> labelAbilityName;

    void SetInfo(Army& army);
    void UpdateEnergy(float current);
    int Id() const { return m_id; }

    enum class State
    {
        Idle,
        Ready,
        Casting,
        Cooldown,
        Death
    };
    State GetState() const { return m_state; }

protected:
    void Started() override;
    void Update() override;

private:
    void Touch();
    void Click();
    Tip AbilityTip();
    void Enter(State state);
    State Next(Army& army) const;
    int m_id = -1;
    std::string m_model, m_awakening;
    State m_state = State::Idle;
    float m_breath = 0;
    int m_rest = -1; // what the shade shows, in pixels
};

// A hero has started the ability and spent its energy. The argument is the army's id.
inline Message<int> OnHeroCasts_{"OnHeroCasts"};

// The row of the player's heroes, in the order of the team.
class UICombatCommanderBar : public Component
{
    PLAIN_COMPONENT(UICombatCommanderBar)
    void Preload(); // a card for each army of the player's that has an ability
    void OnEnergyChanged(float current);
    UICombatCommanderBarItem* GetCommanderItem(int army) const;

protected:
    void Created() override;

private:
    void Fit();
    std::vector<Ref<UICombatCommanderBarItem>> m_items;
    std::size_t m_count = 0; // of those that are shown
};

} // namespace kelmor
