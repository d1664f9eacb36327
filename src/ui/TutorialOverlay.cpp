#include "ui/TutorialOverlay.h"

#include "config/Session.h"
#include "core/ButtonMgr.h"
#include "core/GameCore.h"
#include "engine/Log.h"
#include "engine/ui/UIBackButton.h"
#include "engine/ui/UIButton.h"
#include "ui/GameUI.h"
#include "ui/hud/GameUICommon.h"

namespace kelmor
{
namespace
{
struct State
{
    Ref<TutorialOverlay> current;
};
Session<State> s;

template <class Answer = bool>
Answer NotSet(Answer answer = {})
{
    LogError("Tutorial panel not set");
    return answer;
}
} // namespace

TutorialOverlay& TutorialOverlay::Current()
{
    static TutorialOverlay s_nobody;
    return s->current ? *s->current.Get() : s_nobody;
}

void TutorialOverlay::SetCurrent(const Ref<TutorialOverlay>& overlay) { s->current = overlay; }
bool TutorialOverlay::IsSpeaking() { return s->current && !s->current->IsTextHidden(); }

bool TutorialOverlay::MayGoBack(UIBackButton& back)
{
    const bool isAsked = GameCore::PromptingQuit() || GameUI::IsPrompting() || GameUI::GetCurDialogName() == "CombatPause";
    if (!s->current || isAsked) return true;
    const auto* button = back.GetObject().Get<UIButton>();
    const bool isForbidden = button && ButtonMgr::IsForbidden(button->Name());
    const bool isFree = !IsOpMasked() && Current().IsTextHidden();
    if (!isForbidden && (isFree || Current().IsInHole(back.GetObject()))) return true;
    GameCore::PromptToQuit(false);
    return false;
}

// ---- mask

bool TutorialOverlay::IsOpMasked() { return Current().HasOpMask(); }

void TutorialOverlay::EnableOpMask(const Box& hole, ArrowType arrow, const Callback<>& maskTapHandler)
{
    if (GameUICommon* hud = GameUICommon::Current()) hud->HideOptions();
    Current().BasicEnableOpMask(hole.Center(), hole.Size(), arrow, maskTapHandler);
}

void TutorialOverlay::FullScreenOpMask(const Callback<>& maskTapHandler)
{
    if (GameUICommon* hud = GameUICommon::Current(); hud && hud->ChatPanelActive()) hud->SetChatPanel(false);
    Current().BasicEnableOpMask(Vec2(0), Vec2(0), ArrowType::None, maskTapHandler);
}

void TutorialOverlay::DisableOpMask(bool immediately)
{
    const float delay = immediately ? 0.2f : 1;
    Current().HideOpMask(delay);
    if (GameUICommon* hud = GameUICommon::Current()) hud->OpMaskEnds(delay);
}

void TutorialOverlay::BasicEnableOpMask(Vec2, Vec2, ArrowType, const Callback<>&) { NotSet(); }
void TutorialOverlay::BasicUpdateOpMaskPos(Vec2) { NotSet(); }
void TutorialOverlay::HideOpMask(float) { NotSet(); }

// ---- texts

void TutorialOverlay::Tell(const Words&) { NotSet(); }
void TutorialOverlay::ShowText(const Words&) { NotSet(); }
void TutorialOverlay::HideText() { NotSet(); }
bool TutorialOverlay::IsTextHidden() const { return NotSet(true); }
void TutorialOverlay::SetTextHandler(const Callback<>&) { NotSet(); }
void TutorialOverlay::ClearTextHandler() { NotSet(); }
UITypewriter* TutorialOverlay::GetCurrentTextTypewriter() const { return NotSet<UITypewriter*>(); }

// ---- pointers

Object* TutorialOverlay::CreateArrow(UIWidget&, ArrowType, float) { return NotSet<Object*>(); }
Object* TutorialOverlay::CreateRemindFW(UIWidget&) { return NotSet<Object*>(); }
UITutorialFinger* TutorialOverlay::CreateFinger() { return NotSet<UITutorialFinger*>(); }
Object* TutorialOverlay::CreateTapEffect() { return NotSet<Object*>(); }

// ---- screen

bool TutorialOverlay::SlideShow(const std::string&, const SlideTimes&, const Callback<>&) { return NotSet(); }
bool TutorialOverlay::ScreenFadeIn(float, const Color&, const Callback<>&) { return NotSet(); }
bool TutorialOverlay::ScreenFadeOut(float, const Callback<>&) { return NotSet(); }
bool TutorialOverlay::StopScreenFade() { return NotSet(); }

} // namespace kelmor
