#include "ui/GameUI.h"

#include "config/Configurations.h"
#include "core/Lessons.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "engine/Random.h"
#include "platform/Trace.h"
#include "ui/Press.h"
#include "ui/UIVoice.h"

#include <algorithm>
#include <array>

namespace kelmor
{
namespace
{
constexpr std::array kRootScreens{"Manor", "Campaign", "CombatNew"};
constexpr std::array kPrompts{"Message", "Prompt", "MessageTop", "PettyPrompt", "StoreRefreshConfirmation", "PerfectPrompt"};

constexpr const char* KEY_SKIP_UNLOCK_ANIMATION = "SkipUnlockAnimation";

constexpr int kFrontDepth = 300000;

const Setting<int> kTracedSwitches{"PercenForUIBIEvent", 0}; // how many of a thousand switches are reported
const Setting<std::string> kSkipUnlockLesson{"SkipUnlockAnimationLession", "C2E2"};

void TraceSwitch(const std::string& name, const std::string& context)
{
    if (Random::Whole(0, 1000) < kTracedSwitches) Trace("switch_ui", {{"ui_name", name}, {"context", context}});
}
} // namespace

Event<std::string, std::string> GameUI::OnScreenSwitchBegin, GameUI::OnScreenSwitchEnd;
Event<std::string, std::string> GameUI::OnDialogOpened, GameUI::OnDialogClosed;
Event<> GameUI::OnTipsOpen, GameUI::OnTipsClosed, GameUI::OnResourceUpdate;
Event<std::string> GameUI::OnScreenAsked, GameUI::OnDialogAsked;
bool GameUI::IsVisible = true;
bool GameUI::s_manorInit = false;
Ref<GameUIObjects> GameUI::s_UIObjects;

std::string GameUI::CurrentScreen()
{
    const auto* screen = s_UIObjects ? s_UIObjects->Current() : nullptr;
    return screen ? screen->entry->name : "";
}

bool GameUI::IsRootScreen() { return Contains(kRootScreens, CurrentScreen()); }

UIRoot* GameUI::PrimaryUI()
{
    return s_UIObjects && !s_UIObjects->MainUI.empty() ? s_UIObjects->MainUI.front().Get() : nullptr;
}

Object* GameUI::Front(const TypeInfo& type)
{
    UIRoot* root = PrimaryUI();
    if (!root) return nullptr;
    const std::string name(type.name);
    if (Object* known = root->GetObject().Child(name)) return known;
    Object& object = Object::Make(name, &root->GetObject());
    object.Add<UIPanel>().SetDepth(kFrontDepth);
    object.Add(type);
    return &object;
}

SwitchScreenResult GameUI::SwitchScreen(const std::string& screenName, bool doTransition, const Passby& passby,
                                        const std::string& context, bool requireIdle)
{
    if (!s_UIObjects || (requireIdle && !IsIdle())) return SwitchScreenResult::Failure;
    TraceSwitch(screenName, context);
    OnScreenAsked(screenName);
    Tips::Hide();
    const SwitchScreenResult result = s_UIObjects->SwitchScreen(screenName, doTransition, passby, context);
    Log("SwitchScreen \"{}\" {} Transition({})", screenName, EnumName(result), doTransition ? "True" : "False");
    return result;
}

void GameUI::SwitchWhenIdle(const std::string& screenName, const Passby& passby, const std::string& context)
{
    if (s_UIObjects) s_UIObjects->SwitchWhenIdle(screenName, passby, context);
}

void GameUI::PreloadScreen(const std::string& screenName, const Passby& passby)
{
    if (s_UIObjects) s_UIObjects->PreloadScreen(screenName, passby);
}
void GameUI::OnScreenTransitionInEnd()
{
    if (s_UIObjects) s_UIObjects->OnScreenTransitionInEnd();
}
void GameUI::OnScreenTransitionOutEnd()
{
    if (s_UIObjects) s_UIObjects->OnScreenTransitionOutEnd();
}

OpenDialogResult GameUI::OpenDialog(const std::string& dialogName, const Passby& passby, const std::string& context,
                                    bool ignoreRequireIdle)
{
    if (!s_UIObjects) return OpenDialogResult::Failure;
    if (!Contains(kPrompts, dialogName)) OnDialogAsked(dialogName);
    Tips::Hide();
    const OpenDialogResult result = s_UIObjects->OpenDialog(dialogName, passby, ignoreRequireIdle);
    Log("OpenDialog \"{}\" {}", dialogName, EnumName(result));
    if (result != OpenDialogResult::RequireIdle) TraceSwitch(dialogName, context);
    return result;
}

void GameUI::CloseDialog(const std::string& dialogName)
{
    if (!s_UIObjects) return;
    s_UIObjects->CloseDialog(dialogName);
    OnDialogClosed(dialogName, "");
}

bool GameUI::IsDialogOpened(const std::string& dialogName) { return s_UIObjects && s_UIObjects->IsDialogOpened(dialogName); }
std::string GameUI::GetCurDialogName() { return s_UIObjects ? s_UIObjects->GetCurDialogName() : ""; }
bool GameUI::IsPrompting() { return Contains(kPrompts, GetCurDialogName()); }

void GameUI::ChangeUIStatus(bool visible)
{
    if (!s_UIObjects) return;
    IsVisible = visible;
    s_UIObjects->ChangeUIStatus(visible);
}
void GameUI::ChangeUIVisable(bool visible)
{
    if (s_UIObjects) s_UIObjects->ChangeUIVisiable(visible);
}
void GameUI::HandleResourceUpdate()
{
    OnResourceUpdate();
    if (s_UIObjects) s_UIObjects->HandleResourceUpdate();
}

bool GameUI::SkipUnlockAnimation() { return Preferences::GetInt(KEY_SKIP_UNLOCK_ANIMATION) > 0; }
void GameUI::SetSkipUnlockAnimation(bool skip)
{
    Preferences::SetInt(KEY_SKIP_UNLOCK_ANIMATION, skip ? 1 : 0);
    Preferences::Save();
}
bool GameUI::EnableSkipUnlockAnimation() { return Lessons::IsDone(*kSkipUnlockLesson) || Lessons::IsDone("TutorialComplete"); }

void GameUI::Register(GameUIObjects& objects)
{
    s_UIObjects = objects;
    IsVisible = true;
    s_manorInit = false;
    Voice::SetUsual(&TheUIVoice());
}

void GameUI::Reset()
{
    Voice::SetUsual(nullptr);
    for (auto* event : {&OnScreenSwitchBegin, &OnScreenSwitchEnd, &OnDialogOpened, &OnDialogClosed}) event->Clear();
    s_UIObjects = nullptr;
}

} // namespace kelmor
