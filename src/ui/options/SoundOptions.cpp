#include "ui/options/SoundOptions.h"

#include "core/Starts.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UISilentTap.h"
#include "platform/sound/BackgroundMusicMgr.h"
#include "platform/sound/SoundMgr.h"
#include "platform/sound/SoundService.h"
#include "player/UserMgr.h"
#include "ui/ButtonHabits.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{
void ApplyEffects() { SoundMgr::SetEffects(UserMgr::SoundsEffect, UserMgr::ListenerVolume()); }
void ApplyMusic()
{
    BackgroundMusicMgr::SetMusicEnabled(UserMgr::MusicEnabled);
    BackgroundMusicMgr::SetVolume(UserMgr::MusicVolume);
}

// Plays a button's sound, unless its template defines own sounds.
void HearButton(const UIButton& button)
{
    if (button.GetObject().Get<GameUIPlaySound>()) return;
    const bool isToggle = dynamic_cast<const UIToggle*>(&button);
    PlayUISound(isToggle                             ? "toggle_click"
                : button.Role() == ButtonRole::Main  ? "main_click"
                : button.Role() == ButtonRole::Quiet ? "quiet_click"
                                                     : "default_click");
}

bool s_showsTip = false; // this touch has opened a tool-tip, which has its own sound
void HearTouch(const UIFinger&) { s_showsTip = false; }
void HearTip() { s_showsTip = true; }

// Plays the sound of cards and everything else that isn't a button.
void HearTap(const Object& tapped)
{
    if (!tapped.Get<UIButton>() && !tapped.Get<GameUIPlaySound>() && !tapped.Get<UISilentTap>() && !s_showsTip)
        PlayUISound("default_click");
}
} // namespace

void RegisterSounds(Starts& starts)
{
    UIButton::s_gate.pressed = &HearButton;
    UITouch::OnTouched().Add(&HearTouch);
    GameUI::OnTipsOpen.Add(&HearTip);
    UITouch::OnTapped().Add(&HearTap);
    starts.Add("SoundMgr", &StartSounds);
    starts.Add("BackgroundMusicMgr", &BackgroundMusicMgr::Initialize);
    UserMgr::SoundsEffect.OnChanged.Add(&ApplyEffects);
    UserMgr::SoundEffectVolume.OnChanged.Add(&ApplyEffects);
    UserMgr::MusicEnabled.OnChanged.Add(&ApplyMusic);
    UserMgr::MusicVolume.OnChanged.Add(&ApplyMusic);
}

} // namespace kelmor
