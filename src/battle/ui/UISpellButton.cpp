#include "battle/ui/UISpellButton.h"

#include "assets/Effects.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/abilities/AbilityBots.h"
#include "battle/army/Army.h"
#include "collection/spells/SpellWidgets.h"
#include "engine/Engine.h"
#include "engine/ui/UITweens.h"
#include "platform/Sound.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{

static bool IsSomebodyCasting()
{
    return std::ranges::any_of(CombatObjMgr::GetAllArmies(), [](const Army* army) {
        return army->ICO_Team == proto::TEAM_FRIEND && army->ActiveAbilityInProgress();
    });
}

void UISpellButton::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon_spell, &Self::state_cooldown>();
    type.Button<&Self::spellTrigger>(&Self::Fire, "CombatSpell");
    type.Part<&Self::spellTrigger>(ShowsTip(&Self::SpellTip, kLongPress));
}

void UISpellButton::Prepare()
{
    m_spell = BroughtSpell::Of(Battle::Current());
    m_isFired = m_isReady = m_isHidden = false;
    m_shown = -1;
    ShowState();
    if (!m_spell) return;
    UIUtility::SetImage(*icon_spell, m_spell->icon);
    icon_spell->SetAlpha(1);
    spellTrigger->SetTint(m_spell->color);
    m_readyAt = Clock::Game() + m_spell->cooldown;
}

Tip UISpellButton::SpellTip() { return m_spell ? Tip(UISpellItemDetailInfo{m_spell->id, m_spell->level}) : Tip(); }

float UISpellButton::SpellCdLeftTime() const { return static_cast<float>(m_readyAt - Clock::Game()); }

void UISpellButton::ShowState()
{
    const bool isShown = m_spell && !m_isFired && !m_isHidden;
    spellTrigger->GetObject().SetActive(isShown);
    icon_spell->GetObject().SetActive(isShown);
    state_cooldown->GetObject().SetActive(isShown && !m_isReady);
}

void UISpellButton::Update()
{
    if (!m_spell || m_isFired) return;
    if (const bool isHidden = IsSomebodyCasting(); std::exchange(m_isHidden, isHidden) != isHidden) ShowState();
    if (m_isReady) return;
    const float left = SpellCdLeftTime();
    const int pixels =
        static_cast<int>(std::clamp(left / std::max(m_spell->cooldown, 0.01f), 0.0f, 1.0f) * icon_spell->Height());
    if (std::exchange(m_shown, pixels) != pixels) state_cooldown->SetSize({icon_spell->Width(), static_cast<float>(pixels)});
    if (left > 0) return;
    m_isReady = true;
    ShowState();
    PlayEffect("fx_ui_abilityready", spellTrigger->GetObject());
    PlayUISound("combat_ability_ready");
}

void UISpellButton::Fire()
{
    if (!m_spell || !m_isReady || m_isFired) return;
    SpellAbilityBot* bot = SpellAbilityBot::Current();
    if (!bot) return;
    m_isFired = true;
    if (BroughtSpell::fired) BroughtSpell::fired();
    bot->Fire();
    spellTrigger->GetObject().SetActive(false);
    Tweens::Fade(icon_spell->GetObject(), 0, {.seconds = 0.6});
}

} // namespace kelmor
