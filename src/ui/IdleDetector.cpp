#include "ui/IdleDetector.h"

#include "config/Configurations.h"
#include "config/Session.h"
#include "core/Ask.h"
#include "core/Lessons.h"
#include "engine/Engine.h"
#include "engine/FrameRate.h"
#include "engine/Guard.h"
#include "engine/Text.h"
#include "engine/ui/UITouch.h"
#include "ui/GameUI.h"
#include "ui/TutorialOverlay.h"

namespace kelmor
{
namespace
{
const Setting<float> kCheckInterval{"IdleCheckInterval", 30}, kTimeout{"IdleTimeout", 120}; // seconds of the game
const Setting<int> kFrameRate{"IdleFrameRate", 5};
const Setting<std::string> kScreens{"IdleScreens", ""}, kIgnoredDialogs{"IdleIgnoredDialogs", ""};

Session<bool> s_paused;

std::set<std::string> Names(const std::string& list)
{
    const auto names = Split(list, ',');
    return {names.begin(), names.end()};
}
} // namespace

void IdleDetector::Created()
{
    m_monitoredScreens = Names(kScreens);
    m_ignoredDialogs = Names(kIgnoredDialogs);
    m_ignoredDialogs.erase(""); // "" means that no dialog is open
    On(GameUI::OnScreenAsked, &Self::NotePlaying);
    On(GameUI::OnDialogAsked, &Self::NotePlaying);
    On(UITouch::OnTouched(), &Self::NotePlaying);
    NotePlaying();
    Repeat(kCheckInterval, kCheckInterval, &Self::CheckIdle);
}

void IdleDetector::NotePlaying() { m_lastActiveTime = Clock::Game(); }
void IdleDetector::Ping()
{
    if (Exists()) Instance().NotePlaying();
}

void IdleDetector::SetPaused(bool paused)
{
    if (std::exchange(*s_paused, paused) && !paused) Ping();
}

bool IdleDetector::IsCurrentlyIgnored() const
{
    return !m_monitoredScreens.contains(GameUI::CurrentScreen()) || m_ignoredDialogs.contains(GameUI::GetCurDialogName()) ||
           Lessons::IsTeaching() || TutorialOverlay::IsOpMasked();
}

void IdleDetector::CheckIdle()
{
    if (*s_paused || m_asking.IsRunning() || kTimeout <= 0 || Clock::Game() - m_lastActiveTime < kTimeout) return;
    if (IsCurrentlyIgnored())
        NotePlaying();
    else
        m_asking = AskWhetherThere();
}

Process IdleDetector::AskWhetherThere()
{
    const Outcome<bool> there = Notice("IDLE_DIALOG_TITLE", "IDLE_DIALOG_MSG", {.yes = "IDLE_DIALOG_CONFIRM", .blur = true});
    if (there.IsDone()) co_return; // it couldn't be shown: the next check tries again
    const Guard restore = [usual = FrameRate::Target()] { FrameRate::SetTarget(usual); };
    FrameRate::SetTarget(kFrameRate);
    co_await there;
    NotePlaying();
}

} // namespace kelmor
