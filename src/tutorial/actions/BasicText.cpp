#include "tutorial/actions/BasicText.h"

#include "engine/Engine.h"
#include "engine/Process.h"
#include "engine/Text.h"
#include "engine/ui/UIEffects.h"
#include "platform/sound/SoundMgr.h"
#include "tutorial/TutorialMgr.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{
using Position = TutorialOverlay::TextPosition;
unsigned s_texts = 0; // shown so far

Position ParsePosition(const std::string& cell)
{
    const std::string name = ToUpper(cell);
    constexpr std::pair<std::string_view, Position> kNames[]{{"BUTTOMLEFT", Position::BottomLeft},
                                                             {"TOP", Position::Top},
                                                             {"BUT", Position::Bottom},
                                                             {"LEFT", Position::Left},
                                                             {"RIGHT", Position::Right}};
    for (const auto& [word, position] : kNames)
        if (name.find(word) != std::string::npos) return position;
    return Position::Center;
}
} // namespace

void TActionBasicText::LoadFrom(const ActionRow& row)
{
    m_message = row.Text("LocTagText");
    m_portrait = row.Text("Text Portrait");
    if (m_portrait == "Default") m_portrait = "RIG_HC002_PortraitTorso";
    m_position = ParsePosition(row.Text("Text Position", "Mid"));
    m_soundAction = row.Text("Sound Action");
}

TActionBasicText::Sent TActionBasicText::SendText()
{
    if (m_sent) return Sent::Already;
    const bool isInterrupted = GameUI::IsPrompting() || GameUI::IsDialogOpened("CityNotice");
    if (!GameUI::IsIdle() || isInterrupted || GameUI::CurrentScreen() == "Loading") return Sent::NotReady;
    m_sent = true;
    TutorialOverlay& overlay = TutorialOverlay::Current();
    overlay.HideText();
    overlay.ClearTextHandler();
    if (m_message.empty()) return Sent::Empty;
    overlay.ShowText({.content = m_message,
                      .position = m_position,
                      .withPortrait = !m_portrait.empty(),
                      .tip = m_tapToContinue ? Text("TUTORIAL/TAP_CONTINUE") : Text(),
                      .portrait = m_portrait,
                      .rotateAngle = m_position == TutorialOverlay::TextPosition::Right ? 15.0f : -15.0f});
    overlay.SetTextHandler({*this, Method<>(&TActionBasicText::SimpleTapFlow)});
    m_shown = ++s_texts;
    StartSound();
    return Sent::Now;
}

// An action of this name, beside the lesson; else a sound.
void TActionBasicText::StartSound()
{
    if (m_soundAction.empty()) return;
    if (TutorialAction* sound = TutorialMgr::Instance().CreateAction(m_soundAction, GetObject()))
        sound->Execute();
    else
        SoundMgr::PlayRandom(m_soundAction, SoundMgr::GetAudioSource("TutorialDialogue"));
}

void TActionBasicText::CloseText(unsigned shown)
{
    if (shown == 0 || shown != s_texts) return;
    TutorialOverlay::Current().HideText();
    TutorialOverlay::Current().ClearTextHandler();
}

class TipTextObject : public Component
{
    PLAIN_COMPONENT(TipTextObject)
    Process TickStart(unsigned text, float seconds)
    {
        const std::string screen = GameUI::CurrentScreen(); // the text is about it
        const double end = Clock::Game() + seconds;
        co_await Until([&screen, end] { return Clock::Game() >= end || GameUI::CurrentScreen() != screen; });
        TActionBasicText::CloseText(text);
        GetObject().Destroy();
    }
};

void TActionBasicText::CloseTextIn(float seconds)
{
    Object& timer = Object::Make("TipTimeController");
    timer.KeepOverScenes();
    timer.Add<TipTextObject>().TickStart(m_shown, seconds);
}

bool TActionBasicText::IsFullText()
{
    const UITypewriter* typewriter = TutorialOverlay::Current().GetCurrentTextTypewriter();
    return !typewriter || !typewriter->IsWriting();
}

void TActionBasicText::FullText()
{
    if (!IsFullText()) TutorialOverlay::Current().GetCurrentTextTypewriter()->Finish();
}

void TActionBasicText::SimpleTapFlow() { IsFullText() ? CloseText() : FullText(); }

} // namespace kelmor
