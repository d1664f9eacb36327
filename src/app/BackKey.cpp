#include "app/BackKey.h"

#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/GameCore.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "engine/ui/UIBackButton.h"
#include "ui/GameUI.h"
#include "ui/hud/GameUICommon.h"

namespace kelmor
{

static const Setting<float> kMinimizeTime{"MinimizeTime", 3};

void BackKey::Update()
{
    if (Input::WentDown(Key::Back) && !GameCore::PromptingQuit() && ShouldPromptToQuit()) HandleMinimize();
}

bool BackKey::ShouldPromptToQuit()
{
    if (!GameUI::IsRootScreen() || GameUI::IsPrompting()) return false;
    if (const GameUICommon* hud = GameUICommon::Current(); hud && (hud->ChatPanelActive() || hud->IsMenuOpen())) return false;
    const std::string screen = GameUI::CurrentScreen();
    if (screen == "Manor") return !GameUI::IsAnyDialogOpened();
    if (screen == "CombatNew") return false; // the key pauses and resumes the fight
    return !UIBackButton::Last();
}

void BackKey::HandleMinimize()
{
    if (Clock::Real() - m_lastMinimizeTime <= kMinimizeTime) return Device::GoToBackground();
    m_lastMinimizeTime = Clock::Real();
    Toast("MINIMIZE_INFO");
}

} // namespace kelmor
