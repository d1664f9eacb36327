#include "ui/GameUIObjects.h"

#include "config/Configurations.h"
#include "core/GameModes.h"
#include "core/Lessons.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/ui/UIBackButton.h"
#include "engine/ui/UIPainter.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UITweens.h"
#include "ui/GameUI.h"
#include "ui/TutorialOverlay.h"
#include "ui/UIScreenBlur.h"

#include <algorithm>
#include <limits>

namespace kelmor
{
namespace
{
const Setting<bool> kScreenAlpha{"ScreenAlphaAnimation", true};
const Setting<bool> kDialogScale{"DialogScaleAnimation", false};
constexpr int kFrontDepth = 100000; // dialogs are in front of all screens
constexpr float kRise = 28;         // screens and dialogs appear from slightly below
constexpr int kNoPriority = std::numeric_limits<int>::max();

// Features may add theirs at any time.
template <class Map, class Entries>
typename Map::mapped_type* Find(Map& known, const Entries& entries, const std::string& name, const char* kind)
{
    if (const auto found = known.find(name); found != known.end()) return &found->second;
    for (const auto& entry : entries)
        if (entry->name == name) return &(known[name] = {entry.get()});
    LogWarning("{} not found: {}", kind, name);
    return nullptr;
}

class DialogBackKey : public UIBackButton
{
    PLAIN_COMPONENT(DialogBackKey)
    void Tap() override
    {
        if (auto* dialog = GetObject().Get<IGameDialog>()) dialog->OnBackKey();
    }
};

// Reports dialogs that open behind the one in which the player has just pressed a button: the press seems to do nothing. The
// opened dialog needs a smaller priority. Only a new level is celebrated later, and "Connecting" opens nothing itself.
class PressWatch : public Component
{
    PLAIN_COMPONENT(PressWatch)
    Process Queued(std::string dialog)
    {
        constexpr double kAnswer = 1; // seconds, because the server may be asked first
        const Ref<Object> pressed = m_pressed;
        const std::string front = GameUI::GetCurDialogName();
        const bool isMeant = dialog == "PlayerLevelUp" || front == "Connecting";
        if (isMeant || !pressed || Clock::Real() > m_time + kAnswer || !IsOnTop(*pressed)) co_return;
        co_await NextFrame(); // many dialogs open another one and close
        if (pressed && IsOnTop(*pressed)) LogError("Dialog \"{}\" waits behind \"{}\", which has opened it", dialog, front);
    }

protected:
    void Created() override { On(UITouch::OnTouched(), &Self::Touched); }

private:
    static bool IsOnTop(const Object& dialog) { return GameUI::Objects() && GameUI::Objects()->TopDialog() == &dialog; }
    void Touched(const UIFinger& finger)
    {
        Object* front = GameUI::Objects() ? GameUI::Objects()->TopDialog() : nullptr;
        m_pressed = front && finger.pressed && finger.pressed->IsBelow(*front) ? Ref<Object>(*front) : Ref<Object>();
        m_time = Clock::Real();
    }
    Ref<Object> m_pressed; // a dialog
    double m_time = 0;
};

void Fade(Object& object, bool in)
{
    auto& tween = object.GetOrAdd<AlphaTween>();
    tween.duration = GameUIObjects::DIALOG_DO_ALPHA_TIME;
    tween.followsTimeScale = false; // a dialog opens in a paused battle too
    tween.from = in ? 0.0f : 1.0f;
    tween.to = in ? 1.0f : 0.0f;
    tween.ToStart().PlayForward();
    if (!in) return;
    auto& rise = object.GetOrAdd<PositionTween>();
    rise.duration = GameUIObjects::DIALOG_DO_ALPHA_TIME;
    rise.followsTimeScale = false;
    rise.from = {0, -kRise, 0};
    rise.ToStart().PlayForward();
}

// Covers a dialog while it fades out, so that taps have no effect.
void Cover(Object& frame, bool isCovered)
{
    Object* cover = frame.Child("closing");
    if (!cover && isCovered) {
        cover = &Object::Make("closing", &frame);
        cover->Add<UIPanel>().SetDepth(std::numeric_limits<int>::max()); // over all that is in it
        cover->Add<UIWidget>().SetTouchable(true);
    }
    if (!cover) return;
    cover->SetActive(false);
    if (const Box all = WidgetBounds(frame); isCovered && !all.IsEmpty()) {
        cover->SetLocalPosition(Vec3(all.Center(), 0));
        cover->Get<UIWidget>()->SetSize(all.Size());
        cover->SetActive(true);
    }
}

// A screen or dialog that fails in the middle must not hold up all others: the failure counts as "no".
template <class Controller, class Result, class... Args>
bool Call(const std::string& name, const Ref<Controller>& controller, Result (Controller::*call)(Args...),
          const std::decay_t<Args>&... args)
{
    if (!controller) return false;
    try {
        if constexpr (std::is_same_v<Result, bool>)
            return (controller.Get()->*call)(args...);
        else
            (controller.Get()->*call)(args...);
    } catch (...) {
        LogFailure(name);
    }
    return false;
}
} // namespace

void GameUIObjects::Describe(Type<Self>& type) { type.Fields<&Self::MainUI, &Self::HideUI>(); }

void GameUIObjects::Created()
{
    GameUI::Register(*this);
    GetObject().GetOrAdd<PressWatch>();
    GetObject().KeepOverScenes();
}

// Shows an empty screen until the game switches to its first one.
void GameUIObjects::Started()
{
    if (!m_currentScreen && Screens::Has("Init")) GameUI::SwitchScreen("Init", false);
}

GameUIObjects::ScreenCfg* GameUIObjects::GetScreen(const std::string& name)
{
    return Find(m_screenDict, Screens::All(), name, "Screen");
}
GameUIObjects::DialogCfg* GameUIObjects::GetDialog(const std::string& name)
{
    return Find(m_dialogDict, Dialogs::All(), name, "Dialog");
}

// ---- templates

Object* GameUIObjects::LoadPrefab(const std::string& prefab, const TypeInfo& type, int uiRootIndex, UIForm form)
{
    if (MainUI.empty()) return nullptr;
    const auto index = static_cast<std::size_t>(uiRootIndex);
    const Ref<UIRoot>& root = uiRootIndex >= 0 && index < MainUI.size() ? MainUI[index] : MainUI.front();
    return MakeUI(prefab, type, root->GetObject(), form);
}

bool GameUIObjects::LoadScreenPrefab(ScreenCfg& screen)
{
    if (screen.mainView) return true;
    Object* view = LoadPrefab(screen.entry->prefab, *screen.entry->type, screen.entry->uiRootIndex, UIForm::Screen);
    if (!view) return false;
    if (auto* arrangement = view->Get<UIArrangement>(); arrangement && screen.entry->seeThrough) arrangement->SetSeeThrough();
    if (screen.entry->blur) UIScreenBlur::Set(*view, true);
    view->GetOrAdd<UIPlace>().name = screen.entry->place;
    screen.mainView = view;
    screen.screen = view->Get<IGameScreen>();
    return true;
}

bool GameUIObjects::LoadDialogPrefab(DialogCfg& dialog)
{
    if (dialog.frame) return true;
    Object* frame = LoadPrefab(dialog.entry->prefab, *dialog.entry->type, dialog.entry->uiRootIndex, UIForm::Dialog);
    if (!frame) return false;
    if (auto* panel = frame->Get<UIPanel>()) panel->SetDepth(kFrontDepth - dialog.entry->priority);
    frame->Add<DialogBackKey>();
    frame->GetOrAdd<UIPlace>().name = dialog.entry->place;
    dialog.frame = frame;
    dialog.dialog = frame->Get<IGameDialog>();
    return true;
}

// ---- screens

static bool IsReport(const std::string& screen) { return screen.find("Report") != screen.npos; }

// While the game loads and after a report, the world behind the screens is empty. It would flash up if a screen faded in over
// it, and so would the city between two pages that hide it.
static bool MayFadeIn(const std::string& screen, const std::string& before, bool wasWorldHidden)
{
    return screen != "Loading" && before != "Loading" && !IsReport(before) && (!wasWorldHidden || GameUI::IsRootScreen());
}

void GameUIObjects::SetScreen(ScreenCfg& screen, bool active)
{
    if (screen.mainView) screen.mainView->SetActive(active);
}

SwitchScreenResult GameUIObjects::SwitchScreen(const std::string& screenName, bool doTransition, Passby passby,
                                               const std::string& context)
{
    ScreenCfg* screen = GetScreen(screenName);
    if (!screen) return SwitchScreenResult::NotFound;
    if (passby.IsNone()) passby = screen->passby;

    if (screen == m_currentScreen) {
        if (LoadScreenPrefab(*screen) && screen->screen) {
            screen->passby = passby;
            screen->screen->SetPassbyObject(passby);
        }
        return SwitchScreenResult::Success;
    }
    if (m_state != State::Idle) {
        LogWarning("Can not switch screen to \"{}\" on State {} of \"{}\"", screenName, EnumName(m_state),
                   m_currentScreen ? m_currentScreen->entry->name : "");
        return SwitchScreenResult::Failure;
    }
    if (!LoadScreenPrefab(*screen)) {
        LogError("Invalid screen \"{}\": its template can't be loaded", screenName);
        return SwitchScreenResult::NotFound;
    }

    screen->passby = passby;
    if (screen->screen) {
        screen->screen->context = context;
        screen->screen->SetPassbyObject(passby);
    }
    if (m_state != State::Idle) return SwitchScreenResult::Failure; // setting the data has started another switch
    m_state = State::ScreenSwitchingOut;
    ++m_switches;
    m_transitionOutScreen = m_currentScreen;
    m_transitionInScreen = screen;
    CloseDialogsOfScreen();
    GameUI::OnScreenSwitchBegin(m_transitionOutScreen ? m_transitionOutScreen->entry->name : "", screenName);

    if (m_currentScreen && doTransition &&
        Call(m_currentScreen->entry->name, m_currentScreen->screen, &IGameScreen::BeginTransitionOut))
        return SwitchScreenResult::TransitionOut;
    ShowNewScreen();
    if (doTransition && Call(screenName, screen->screen, &IGameScreen::BeginTransitionIn))
        return SwitchScreenResult::TransitionIn;
    EndSwitch();
    return SwitchScreenResult::Success;
}

Process GameUIObjects::SwitchWhenIdle(std::string screenName, Passby passby, std::string context)
{
    const int number = ++m_switches;
    co_await Until([this] { return IsIdle(); });
    if (number == m_switches) GameUI::SwitchScreen(screenName, false, passby, context);
}

void GameUIObjects::CloseDialogsOfScreen()
{
    std::erase_if(m_dialogRequests, [this](const DialogRequest& request) { return GetDialog(request.name)->entry->ofScreen; });
    for (const DialogCfg* dialog : std::vector(m_dialogStack))
        if (dialog->entry->ofScreen && IsDialogOpened(dialog->entry->name)) GameUI::CloseDialog(dialog->entry->name);
}

void GameUIObjects::ShowNewScreen()
{
    const bool wasWorldHidden = UIPainter::HidesWorld();
    const std::string before = m_currentScreen ? m_currentScreen->entry->name : "";
    if (m_currentScreen) SetScreen(*m_currentScreen, false);
    m_currentScreen = m_transitionInScreen;
    SetScreen(*m_currentScreen, true);
    const Screens::Entry& entry = *m_currentScreen->entry;
    if (m_currentScreen->mainView && entry.doAlpha && kScreenAlpha && MayFadeIn(entry.name, before, wasWorldHidden))
        Fade(*m_currentScreen->mainView, true);
    m_state = State::ScreenSwitchingIn;
}

void GameUIObjects::EndSwitch()
{
    Call(m_currentScreen->entry->name, m_currentScreen->screen, &IGameScreen::OnVisibleWithoutTransition);
    ScreenTransitionInEndInvoked();
}

void GameUIObjects::ScreenTransitionOutEndInvoked()
{
    if (m_state != State::ScreenSwitchingOut) return;
    ShowNewScreen();
    if (!Call(m_currentScreen->entry->name, m_currentScreen->screen, &IGameScreen::BeginTransitionIn)) EndSwitch();
}

void GameUIObjects::ScreenTransitionInEndInvoked()
{
    if (m_state != State::ScreenSwitchingIn) return;
    m_state = State::Idle;
    GameUI::OnScreenSwitchEnd(m_transitionOutScreen ? m_transitionOutScreen->entry->name : "", m_currentScreen->entry->name);
    OfferQueued();
}

void GameUIObjects::PreloadScreen(const std::string& screenName, const Passby& passby)
{
    const ScreenCfg* screen = GetScreen(screenName);
    if (!screen) {
        LogWarning("PreLoad Screen not found: {}", screenName);
        return;
    }
    if (auto* preloadable = dynamic_cast<IGameScreenPreloadable*>(screen->screen.Get())) preloadable->IGSP_Preload(passby);
}

// ---- dialogs

OpenDialogResult GameUIObjects::OpenDialog(const std::string& dialogName, Passby passby, bool ignoreRequireIdle)
{
    DialogCfg* dialog = GetDialog(dialogName);
    if (!dialog) return OpenDialogResult::NotFound;
    if (!ignoreRequireIdle && dialog->entry->requireIdle && !IsIdle()) return OpenDialogResult::RequireIdle;
    if (!LoadDialogPrefab(*dialog)) {
        LogError("Invalid dialog \"{}\": dialog frame not set", dialogName);
        return OpenDialogResult::NotFound;
    }
    if (passby.IsNone()) passby = dialog->passby;

    const int priority = dialog->entry->priority;
    if (priority >= PeekDialogStack() || dialog->frame->IsActive()) {
        GetObject().GetOrAdd<PressWatch>().Queued(dialogName);
        return AppendDialogRequest(dialogName, priority, std::move(passby)) ? OpenDialogResult::Queued
                                                                            : OpenDialogResult::QueueFull;
    }

    m_dialogStack.insert(m_dialogStack.begin(), dialog);
    ++dialog->openings;
    m_dialogIdle = false;
    SetDialog(dialog, true, false);
    if (dialog->dialog) {
        if (!dialog->dialog->ForgetsPassby()) dialog->passby = passby;
        dialog->dialog->opening = {dialogName, dialog->openings};
        Call(dialogName, dialog->dialog, &IGameDialog::OnOpen, passby);
    }
    GameUI::OnDialogOpened(dialogName, "");
    DialogDoAlphaComplete(dialog->entry->doAlpha ? DIALOG_DO_ALPHA_TIME_EXTRA : 0);
    return OpenDialogResult::Success;
}

// Whether the player places armies, fights, reads the report or watches a fight. Asks for the place, because the battlefield
// may still be loaded behind the next one.
static bool IsAtBattle()
{
    const ContextNodeType here = ClientContext::Instance().GetStackTopType();
    return here == ContextNodeType::Battle || here == ContextNodeType::DefendDeploy ||
           GameModes::Current() == proto::GAMEMODE_TV; // has no place of its own
}

// The report stays on the screen for a moment after the player has left it.
static bool IsBetweenPlaces()
{
    const std::string screen = GameUI::CurrentScreen();
    return screen == "Loading" || IsReport(screen);
}

// Also waits while a lesson is going on, a purchase is being confirmed or a place is loading, and from the start of a
// fight until the player has left its report.
Process GameUIObjects::OpenInPlay(std::string dialogName, Passby passby, std::function<bool()> isCurrent, bool overPages)
{
    const auto isFree = [overPages] {
        return (overPages || GameUI::IsRootScreen()) && Clock::TimeScale() > 0 && !GameUI::IsAnyDialogOpened() &&
               LevelMgr::Instance().IsFinished() && !IsAtBattle() && !IsBetweenPlaces() && !Lessons::IsTeaching() &&
               !TutorialOverlay::IsSpeaking();
    };
    for (;;) {
        co_await Until(isFree);
        co_await RealSeconds(0.2); // what else the same answer opens comes first
        if (!isFree()) continue;
        if (isCurrent && !isCurrent()) co_return;
        const OpenDialogResult result = GameUI::OpenDialog(dialogName, passby);
        if (result != OpenDialogResult::QueueFull && result != OpenDialogResult::RequireIdle) co_return;
        co_await RealSeconds(1);
    }
}

Process GameUIObjects::DialogDoAlphaComplete(float seconds)
{
    const int entry = ++m_dialogEntries;
    if (seconds > 0) co_await RealSeconds(seconds);
    if (entry != m_dialogEntries) co_return; // a later one is still coming in
    m_dialogIdle = true;
    OfferQueued();
}

Process GameUIObjects::SetDialog(DialogCfg* dialog, bool active, bool checkNext)
{
    if (Object* frame = dialog->frame.Get()) {
        const DialogOptions& options = *dialog->entry;
        if (active) frame->SetActive(true);
        Cover(*frame, !active);
        if (options.doAlpha) Fade(*frame, active);
        if (options.doScale && kDialogScale && active) {
            auto& tween = frame->GetOrAdd<ScaleTween>();
            tween.duration = DIALOG_DO_ALPHA_TIME;
            tween.followsTimeScale = false;
            tween.from = Vec3(0);
            tween.ToStart().PlayForward();
        }
        if (!active) {
            const int opening = dialog->openings;
            if (options.doAlpha || options.doScale) co_await RealSeconds(DIALOG_DO_ALPHA_TIME);
            if (dialog->frame && dialog->openings == opening) dialog->frame->SetActive(false);
        }
    }
    if (checkNext) OfferQueued();
}

int GameUIObjects::PeekDialogStack()
{
    if (m_dialogStack.empty()) return kNoPriority;
    DialogCfg* top = m_dialogStack.front();
    if (top->frame && !top->frame->IsActiveSelf()) SetDialog(top, true, false); // other code has hidden it
    return top->entry->priority;
}

bool GameUIObjects::AppendDialogRequest(const std::string& name, int priority, Passby passby)
{
    if (m_dialogRequests.size() >= DIALOG_QUEUE_SIZE) {
        LogWarning("Failed to append dialog request \"{}\". Dialog request queue is full. Max allowed number of queued "
                   "requests is {}.",
                   name, DIALOG_QUEUE_SIZE);
        return false;
    }
    const auto place = std::upper_bound(m_dialogRequests.begin(), m_dialogRequests.end(), priority,
                                        [](int value, const DialogRequest& request) { return value < request.priority; });
    m_dialogRequests.insert(place, {name, priority, std::move(passby)});
    return true;
}

void GameUIObjects::OfferQueued()
{
    if (!m_dialogRequests.empty() && !IsPending(&Self::OpenQueuedDialog)) Later(0, &Self::OpenQueuedDialog);
}

void GameUIObjects::OpenQueuedDialog()
{
    if (m_dialogRequests.empty() || m_dialogRequests.front().priority >= PeekDialogStack()) return;
    DialogCfg* dialog = GetDialog(m_dialogRequests.front().name);
    if (dialog->entry->requireIdle && !IsIdle()) return; // offered again when idle
    if (dialog->frame && dialog->frame->IsActive()) {
        OfferQueued(); // its last opening is still fading, or hides itself when it likes
        return;
    }
    DialogRequest request = std::move(m_dialogRequests.front());
    m_dialogRequests.erase(m_dialogRequests.begin());
    OpenDialog(request.name, std::move(request.passby));
}

void GameUIObjects::CloseDialog(const std::string& dialogName)
{
    DialogCfg* dialog = GetDialog(dialogName);
    if (!dialog) return;
    if (std::erase(m_dialogStack, dialog) == 0) {
        const auto queued = std::find_if(m_dialogRequests.begin(), m_dialogRequests.end(),
                                         [&](const DialogRequest& request) { return request.name == dialogName; });
        if (queued != m_dialogRequests.end()) m_dialogRequests.erase(queued);
        return;
    }
    if (Call(dialogName, dialog->dialog, &IGameDialog::OnClose))
        OfferQueued();
    else
        SetDialog(dialog, false, true);
}

void IGameScreen::Back() { SwitchOut(); }

void IGameDialog::Close()
{
    const GameUIObjects* objects = GameUI::Objects();
    if (objects && objects->IsOpened(opening)) GameUI::CloseDialog(opening.dialog);
}

bool GameUIObjects::IsOpened(const IGameDialog::Opening& opening) const
{
    return std::any_of(m_dialogStack.begin(), m_dialogStack.end(), [&](const DialogCfg* dialog) {
        return dialog->entry->name == opening.dialog && dialog->openings == opening.number;
    });
}

bool GameUIObjects::IsDialogOpened(const std::string& dialogName) const
{
    return std::any_of(m_dialogStack.begin(), m_dialogStack.end(),
                       [&](const DialogCfg* dialog) { return dialog->entry->name == dialogName; });
}

std::string GameUIObjects::GetCurDialogName() const { return m_dialogStack.empty() ? "" : m_dialogStack.front()->entry->name; }

// ---- the whole

void GameUIObjects::ChangeUIStatus(bool visible)
{
    for (const Ref<UIRoot>& root : MainUI)
        if (root) root->SetEnabled(visible); // invisible and not touchable; running processes continue
    if (HideUI) HideUI->SetActive(!visible);
}

void GameUIObjects::ChangeUIVisiable(bool visible)
{
    if (!MainUI.empty() && MainUI.front()) MainUI.front()->SetDrawn(visible);
}

void GameUIObjects::HandleResourceUpdate()
{
    const auto tell = [](auto& controller) {
        if (auto* shows = dynamic_cast<IGameResourceUpdate*>(controller.Get())) shows->HandleResourceUpdate();
    };
    if (m_currentScreen) tell(m_currentScreen->screen);
    for (DialogCfg* dialog : std::vector(m_dialogStack)) tell(dialog->dialog);
}

} // namespace kelmor
