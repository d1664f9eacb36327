#pragma once

#include "battle/abilities/AbilityBots.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "ui/Press.h"

#include <optional>

namespace kelmor
{

// The button that casts the spell, once in a battle. Hidden during the close-up of a hero's ability.
class UISpellButton : public Component
{
    COMPONENT(UISpellButton)
    Ref<UIButton> spellTrigger;
    Ref<UISprite> icon_spell;
    Ref<UISurface> state_cooldown;

    void Prepare(); // for a new battle
    float SpellCdLeftTime() const;

protected:
    void Update() override;

private:
    void Fire();
    Tip SpellTip();
    void ShowState();
    std::optional<BroughtSpell> m_spell;
    double m_readyAt = 0; // of the game's clock
    bool m_isReady = false, m_isFired = false, m_isHidden = false;
    int m_shown = -1; // of the shade, in pixels
};

} // namespace kelmor
