#include "tutorial/overlay/GamePanelTutorial.h"

#include "config/Session.h"
#include "core/Lessons.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Template.h"
#include "engine/draw/Canvas.h"
#include "engine/ui/UITweens.h"
#include "platform/Sound.h"
#include "tutorial/overlay/Pointers.h"
#include "tutorial/overlay/UITutorialSlideShow.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{
constexpr const char* kTemplate = "Game/panel_tutorial";
constexpr const char* kFade = "screenFade";
Session<Ref<GamePanelTutorial>> s_panel;
} // namespace

void UIColorSheet::Draw(Canvas& canvas, const Rect& area) const { canvas.Fill(area, Tint()); }

void GamePanelTutorial::Describe(Type<Self>& type)
{
    type.Parts<&Self::opMask, &Self::text, &Self::screenFade, &Self::hintLabel>();
    type.Fields<&Self::arrowRoot, &Self::teaching>();
    type.Button<&Self::hintBut>(&Self::Hint);
    type.Text<&Self::hintBut>("TUTORIAL/HINT");
    type.On(HandleMaskTap_, &Self::HandleMaskTap);
    type.On(HandleTutorialTextTap_, &Self::HandleTutorialTextTap);
}

void GamePanelTutorial::Begin()
{
    UIRoot* root = GameUI::PrimaryUI();
    if (!root || Ins()) return;
    const TemplatePtr source = FindTemplate(kTemplate);
    if (!source || !source->File()) return LogError("The tutorial can't show anything: {} is missing", kTemplate);
    source->Copy(&root->GetObject());
}

GamePanelTutorial* GamePanelTutorial::Ins() { return s_panel->Get(); }

void GamePanelTutorial::Created()
{
    *s_panel = *this;
    SetCurrent(Ref<TutorialOverlay>(*this));
    for (Component* part :
         {static_cast<Component*>(opMask.Get()), static_cast<Component*>(text.Get()), static_cast<Component*>(screenFade.Get()),
          static_cast<Component*>(hintBut.Get()), static_cast<Component*>(hintLabel.Get())})
        part->GetObject().SetActive(false);
}

void GamePanelTutorial::Call(Handlers handlers)
{
    for (const Callback<>& handler : handlers) handler();
}

// Hidden during prompts of the game, such as for a lost connection, and while the player has paused the fight, so that these
// dialogs can always be answered.
void GamePanelTutorial::Update() { teaching->SetActive(!GameUI::IsPrompting() && !GameUI::IsDialogOpened("CombatPause")); }

// ---- mask

void GamePanelTutorial::BasicEnableOpMask(Vec2 pos, Vec2 size, ArrowType arrow, const Callback<>& maskTapHandler)
{
    Log("EnableOpMask: pos={} {}, size={} {}, arrow={}", pos.x, pos.y, size.x, size.y, EnumName(arrow));
    m_delayDisableMask.Stop();
    opMask->GetObject().SetActive(true);
    opMask->SetArrow(arrow);
    opMask->SetHole(Box::Around(pos, size));
    if (maskTapHandler && !Contains(m_onMaskTap, maskTapHandler)) m_onMaskTap.push_back(maskTapHandler);
}

void GamePanelTutorial::BasicUpdateOpMaskPos(Vec2 pos)
{
    const Box& hole = opMask->Hole();
    if (glm::distance(hole.Center(), pos) > 0.5f) opMask->SetHole(Box::Around(pos, hole.Size()));
}

void GamePanelTutorial::HandleMaskTap()
{
    if (!opMask->HasHole() && !TakesEverything()) PlayUISound("default_click"); // the text or the slide show goes on
    Call(m_onMaskTap);
}

bool GamePanelTutorial::IsInHole(const Object& widget) const
{
    const UIRoot* root = UIRoot::Above(widget);
    return root && HasOpMask() && opMask->HasHole() &&
           opMask->Hole().Contains(WidgetBounds(widget, root->GetObject()).Center());
}

void GamePanelTutorial::HideOpMask(float delay)
{
    m_onMaskTap.clear();
    BasicEnableOpMask(Vec2(0), Vec2(0), ArrowType::None, {});
    m_delayDisableMask = DelayDisableMask(delay);
}

// Also while the game is paused.
Process GamePanelTutorial::DelayDisableMask(double seconds)
{
    co_await RealSeconds(seconds);
    opMask->GetObject().SetActive(false);
}

bool GamePanelTutorial::TakesEverything() const
{
    return HasOpMask() && !opMask->HasHole() && m_onTextTap.empty() && !m_slideShow && !GameUI::IsPrompting();
}

std::optional<std::pair<Vec2, Vec2>> GamePanelTutorial::Wanted() const
{
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!root || GameUI::IsPrompting() || m_delayDisableMask.IsRunning()) return std::nullopt;
    const auto tap = [root](Vec2 place) { return std::pair(root->ToScreen(place), root->ToScreen(place)); };
    if (m_slideShow) return tap(Vec2(0));
    if (HasOpMask() && opMask->HasHole()) return tap(opMask->Hole().Center());
    if (HasOpMask() && !IsTextHidden() && !m_onTextTap.empty()) return tap(Vec2(text->GetObject().LocalPosition()));
    if (const auto* finger = arrowRoot->GetBelow<UITutorialFinger>())
        return std::pair(root->ToScreen(finger->from), root->ToScreen(finger->to));
    return std::nullopt;
}

// ---- texts

void GamePanelTutorial::Tell(const Words& words)
{
    if (Lessons::IsTeaching()) return; // one voice at a time
    ShowText(words);
    const Callback<> tapped(*this, Method<>(&GamePanelTutorial::ReadOn));
    FullScreenOpMask(tapped);
    SetTextHandler(tapped);
}

void GamePanelTutorial::ReadOn()
{
    if (text->LastTypewriter()->IsWriting()) return text->LastTypewriter()->Finish();
    DisableOpMask(true);
    HideText();
    ClearTextHandler();
}

void GamePanelTutorial::ShowText(const Words& words)
{
    text->GetObject().SetActive(true);
    text->SetInfo(words);
}
void GamePanelTutorial::HideText() { text->GetObject().SetActive(false); }
bool GamePanelTutorial::IsTextHidden() const { return !text->GetObject().IsActiveSelf(); }

// ---- pointers

Object* GamePanelTutorial::CreateArrow(UIWidget& at, ArrowType type, float away)
{
    Object* arrow = MakeArrow(*arrowRoot);
    if (arrow) arrow->Add<UITutorialArrow>().AnchorToTarget(at, type, away);
    return arrow;
}

Object* GamePanelTutorial::CreateRemindFW(UIWidget& at)
{
    auto& corners = Object::Make("remind", arrowRoot.Get()).Add<GameTutorialRemindTween>();
    corners.StartTween(UIRoot::Above(GetObject())->ScreenBox(), at);
    return &corners.GetObject();
}

UITutorialFinger* GamePanelTutorial::CreateFinger() { return &Object::Make("finger", arrowRoot.Get()).Add<UITutorialFinger>(); }
Object* GamePanelTutorial::CreateTapEffect()
{
    return &Object::Make("tap", arrowRoot.Get()).Add<UITutorialTapEffect>().GetObject();
}

// ---- the whole screen

bool GamePanelTutorial::ScreenFadeIn(float duration, const Color& color, const Callback<>& finished)
{
    if (m_screenFadeState != ScreenFadeState::None)
        return LogWarning("Bad state for ScreenFadeInBlack: {}", EnumName(m_screenFadeState)), false;
    const UIRoot* root = UIRoot::Above(GetObject());
    screenFade->SetSize({root->ActiveWidth(), root->ActiveHeight()});
    screenFade->SetTint(color);
    screenFade->SetAlpha(0);
    m_screenFadeState = ScreenFadeState::FadingIn;
    Fade(1, duration, finished);
    return true;
}

bool GamePanelTutorial::ScreenFadeOut(float duration, const Callback<>& finished)
{
    if (m_screenFadeState != ScreenFadeState::In)
        return LogWarning("Bad state for ScreenFadeOutBlack: {}", EnumName(m_screenFadeState)), false;
    m_screenFadeState = ScreenFadeState::FadingOut;
    Fade(0, duration, finished);
    return true;
}

void GamePanelTutorial::Fade(float to, float duration, const Callback<>& finished)
{
    screenFade->GetObject().SetActive(true);
    m_screenFadeFinished = finished;
    Tweens::Fade(screenFade->GetObject(), to, {.seconds = duration, .ease = Ease::Linear, .name = kFade})
        .OnEnd(*this, &Self::Faded);
}

void GamePanelTutorial::Faded()
{
    const bool isIn = m_screenFadeState == ScreenFadeState::FadingIn;
    m_screenFadeState = isIn ? ScreenFadeState::In : ScreenFadeState::None;
    screenFade->GetObject().SetActive(isIn);
    std::exchange(m_screenFadeFinished, {})();
}

bool GamePanelTutorial::StopScreenFade()
{
    Tweens::Stop(screenFade->GetObject(), kFade);
    m_screenFadeState = ScreenFadeState::None;
    m_screenFadeFinished = {};
    screenFade->GetObject().SetActive(false);
    return true;
}

bool GamePanelTutorial::SlideShow(const std::string& name, const SlideTimes& times, const Callback<>& finished)
{
    if (m_slideShow) m_slideShow->DestroyNow();
    auto& show = Object::Make("slideShow", &GetObject()).Add<UITutorialSlideShowMgr>();
    m_slideShow = show.GetObject();
    m_slideShow->Add<UIPanel>(); // the fades are in front, whatever panels the show contains
    show.Begin(name, times, finished);
    return true;
}

} // namespace kelmor
