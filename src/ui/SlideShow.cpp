#include "ui/SlideShow.h"

#include "config/Configurations.h"
#include "config/Session.h"
#include "core/Ask.h"
#include "core/GameCore.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "engine/Template.h"
#include "engine/ui/UITweens.h"
#include "ui/GameScreenLoading.h"
#include "ui/GameUI.h"
#include "ui/UIUtility.h"

namespace kelmor
{
namespace
{
const Setting<std::string> kTemplate{"LoadingSlide", "LoadingSlide/LoadingSlide"};
constexpr const char* kPlayed = "SlideShowPlayed";
constexpr const char* kNoTutorial = "TutorialDebugDisable";
constexpr float kLeaving = 0.4f; // seconds
constexpr int kDepth = 60000;    // over the loading screen, under the dialogs

struct State
{
    Ref<UILoadingSlideMgr> show;
    Resolver<bool> seen;
    bool isSkipped = false;
};
Session<State> s;
} // namespace

// ---- pages

void UILoadingSlideGroup::Describe(Type<Self>& type)
{
    type.Fields<&Self::items, &Self::autoEndGroupSecond, &Self::buttonActions>();
    type.Button<&Self::groupEndBtn>(&Self::OnEndButtonClick);
    type.Button<&Self::previousGroupBtn>(&Self::OnPreviousGroupBtnClick);
}

void UILoadingSlideGroup::Created()
{
    for (const SlideButtonAction& action : buttonActions)
        if (action.button) action.button->OnPressed(*this, &Self::OnButtonActionClick);
}

void UILoadingSlideGroup::OnButtonActionClick()
{
    const auto* action = FindIn(buttonActions, UIButton::Current(), [](const auto& each) { return each.button.Get(); });
    if (action && action->item) action->item->TriggerActions(action->trigger, GetObject());
}

void UILoadingSlideGroup::Trigger(ActionTrigger trigger)
{
    // After going back, pages don't advance automatically.
    if (trigger == ActionTrigger::GroupGoBackOut) Cancel(&Self::OnEndButtonClick);
    if (items.empty())
        for (UILoadingSlideItem* item : GetObject().GetAllBelow<UILoadingSlideItem>(true)) items.emplace_back(item);
    for (const Ref<UILoadingSlideItem>& item : items)
        if (item) item->TriggerActions(trigger, GetObject());
}

void UILoadingSlideGroup::Start()
{
    Trigger(ActionTrigger::GroupIn);
    if (autoEndGroupSecond > 0) Later(autoEndGroupSecond, &Self::OnEndButtonClick);
}

void UILoadingSlideGroup::OnEndButtonClick()
{
    Cancel(&Self::OnEndButtonClick);
    auto* show = GetObject().GetAbove<UILoadingSlideMgr>();
    if (show && show->IsAsking()) return Later(1, &Self::OnEndButtonClick);
    if (std::exchange(m_nextGrouped, true)) return;
    if (show) show->NextGroup();
}

void UILoadingSlideGroup::OnPreviousGroupBtnClick()
{
    if (!std::exchange(m_nextGrouped, false)) return;
    if (auto* show = GetObject().GetAbove<UILoadingSlideMgr>()) show->PreviousGroup();
}

// ---- the show

void UILoadingSlideMgr::Describe(Type<Self>& type)
{
    type.Fields<&Self::groups, &Self::groupMusics>();
    type.Parts<&Self::progressbar, &Self::LabelDescription>();
    type.Button<&Self::btnReady>(&Self::Leave);
    type.Button<&Self::skipBtn>(&Self::Skip);
    type.Button<&Self::replayBtn>(&Self::Replay);
}

bool UILoadingSlideMgr::IsSkipped() { return s->isSkipped; }
UILoadingSlideMgr* UILoadingSlideMgr::Current() { return s->show.Get(); }

bool UILoadingSlideMgr::NeedSlideShow() { return !Preferences::Has(kNoTutorial) && Preferences::GetInt(kPlayed) <= 0; }

UILoadingSlideMgr* UILoadingSlideMgr::Show()
{
    UIRoot* root = GameUI::PrimaryUI();
    const TemplatePtr source = root ? FindTemplate(kTemplate.Get()) : nullptr;
    Object* made = source && source->File() ? &source->Copy(&root->GetObject()) : nullptr;
    s->show = made ? made->Get<UILoadingSlideMgr>() : nullptr;
    if (s->show) {
        made->GetOrAdd<UIPanel>().SetDepth(kDepth);
        return s->show.Get();
    }
    LogError("There is no slide show in the template \"{}\"", kTemplate.Get());
    if (made) made->Destroy();
    return nullptr;
}

Outcome<bool> UILoadingSlideMgr::Play()
{
    if (!NeedSlideShow() || !Show()) return Outcome<bool>(false);
    s->seen = {};
    s->isSkipped = false;
    return s->seen.GetOutcome();
}

// At a first start the texts are still on their way.
Process UILoadingSlideMgr::Begin()
{
    auto& panel = GetObject().GetOrAdd<UIPanel>();
    panel.SetAlpha(0);
    co_await Until([] { return UIUtility::HasLocal("INTRO/READY") || GameCore::IsReady(); });
    panel.SetAlpha(1);
    btnReady->SetText(Text("INTRO/READY"));
    skipBtn->SetText(Text("INTRO/SKIP"));
    replayBtn->SetText(Text("INTRO/REPLAY"));
    NextGroup();
}

void UILoadingSlideMgr::Started()
{
    if (groups.empty())
        for (UILoadingSlideGroup* group : GetObject().GetAllBelow<UILoadingSlideGroup>(true)) groups.emplace_back(group);
    Begin();
}

void UILoadingSlideMgr::Update()
{
    if (m_isReady) return;
    m_isReady = GameCore::IsReady();
    m_isReady ? ShowButtons() : ShowProgress();
}

// Shows the progress of the loading screen behind it.
void UILoadingSlideMgr::ShowProgress()
{
    const auto* loading = GameUI::Objects() ? GameUI::Objects()->GetScreen("Loading") : nullptr;
    const auto* screen = loading && loading->mainView ? loading->mainView->Get<GameScreenLoading>() : nullptr;
    const UILoadingScreenLayout* layout = screen ? screen->Layout() : nullptr;
    if (!layout) return;
    progressbar->SetSilently(layout->progressBar->Value());
    LabelDescription->SetText(layout->labelDescription->GetText());
}

// Before the end a new player may skip the rest; at the end they go on, or see it again.
void UILoadingSlideMgr::ShowButtons()
{
    const bool isLast = m_currentGroup >= static_cast<int>(groups.size());
    progressbar->GetObject().SetActive(!m_isReady);
    LabelDescription->GetObject().SetActive(!m_isReady);
    btnReady->GetObject().SetActive(m_isReady && isLast);
    skipBtn->GetObject().SetActive(m_isReady && !isLast);
    replayBtn->GetObject().SetActive(isLast);
}

void UILoadingSlideMgr::NextGroup()
{
    if (m_currentGroup >= static_cast<int>(groups.size())) return;
    const auto next = static_cast<std::size_t>(m_currentGroup++);
    try {
        ShowButtons();
        groups[next]->Start();
        if (next > 0) groups[next - 1]->Trigger(ActionTrigger::GroupOut);
        OnSwitchGroup(static_cast<int>(next) - 1, static_cast<int>(next));
    } catch (...) {
        LogFailure("Slider Show Next Group Error.");
        HandleException();
    }
}

void UILoadingSlideMgr::PreviousGroup()
{
    if (m_currentGroup < 2) return;
    const auto shown = static_cast<std::size_t>(--m_currentGroup);
    try {
        groups[shown]->Trigger(ActionTrigger::GroupGoBackOut);
        groups[shown - 1]->Trigger(ActionTrigger::GroupGoBackIn);
        OnSwitchGroup(static_cast<int>(shown), static_cast<int>(shown) - 1);
        ShowButtons();
    } catch (...) {
        LogFailure("Slider Show Previous Group Error.");
        HandleException();
    }
}

// A broken show never holds up the game. It is tried again at the next start.
Process UILoadingSlideMgr::HandleException()
{
    if (std::exchange(m_isException, true)) co_return;
    co_await Until(&GameCore::IsReady);
    GetObject().Destroy();
}

Process UILoadingSlideMgr::Leave()
{
    for (const Ref<UIButton>& button : {btnReady, replayBtn}) button->GetObject().SetActive(false);
    Tweens::Fade(GetObject(), 0, {.seconds = kLeaving, .ease = Ease::InOutSine});
    if (m_music) GroupMusicStop({.fadeoutMillisecond = 1000 * kLeaving});
    co_await Seconds(kLeaving);
    TriggerReady();
}

void UILoadingSlideMgr::TriggerReady()
{
    Preferences::SetInt(kPlayed, 1);
    Preferences::Save();
    GetObject().Destroy();
}

Process UILoadingSlideMgr::Skip()
{
    if (!m_isReady || std::exchange(m_isAsking, true)) co_return;
    s->isSkipped = co_await Ask("INTRO/SKIP_TITLE", "INTRO/SKIP_CONTEXT");
    if (s->isSkipped) TriggerReady();
    m_isAsking = false;
}

void UILoadingSlideMgr::Replay()
{
    m_isReplaced = Show();
    GetObject().Destroy();
}

// Ends the caller's wait, also if the slide show is destroyed early.
void UILoadingSlideMgr::Destroyed()
{
    if (!m_isReplaced && s.IsMade()) s->seen.Resolve(true);
}

} // namespace kelmor
