#pragma once

#include "engine/Color.h"
#include "engine/Event.h"
#include "ui/GameUIObjects.h"

namespace kelmor
{

class GameUICommon; // ui/GameUICommon.h: the HUD

// The one way to change what the player sees. Screens and dialogs go by their names. Without a registered object set
// everything is harmless: it answers "no", "failure" or nothing.
class GameUI
{
public:
    static bool IsReady() { return static_cast<bool>(s_UIObjects); }
    static bool IsIdle() { return s_UIObjects && s_UIObjects->IsIdle(); }
    static std::string CurrentScreen();
    static bool IsRootScreen(); // the city, the campaign map or the battle
    static GameUIObjects* Objects() { return s_UIObjects.Get(); }
    static UIRoot* PrimaryUI();
    // The one of its kind that lies before all screens and dialogs: toasts, the HUD. Made when first asked for; null without a
    // UI.
    template <class T>
    static T* Front()
    {
        Object* front = Front(TypeOf<T>());
        return front ? front->Get<T>() : nullptr;
    }

    // requireIdle: refused while another switch or a dialog's entry runs.
    static SwitchScreenResult SwitchScreen(const std::string& screenName, bool doTransition = true, const Passby& passby = {},
                                           const std::string& context = "", bool requireIdle = true);
    // At once, or as soon as nothing else is coming or going; dropped if another switch comes first.
    static void SwitchWhenIdle(const std::string& screenName, const Passby& passby = {}, const std::string& context = "");
    static void PreloadScreen(const std::string& screenName, const Passby& passby);
    static void OnScreenTransitionInEnd();
    static void OnScreenTransitionOutEnd();

    static OpenDialogResult OpenDialog(const std::string& dialogName, const Passby& passby = {},
                                       const std::string& context = "", bool ignoreRequireIdle = false);
    static void CloseDialog(const std::string& dialogName);
    static bool IsDialogOpened(const std::string& dialogName);
    static std::string GetCurDialogName();
    static bool IsAnyDialogOpened() { return !GetCurDialogName().empty(); }
    static bool IsPrompting();

    static void ChangeUIStatus(bool visible);
    static void ChangeUIVisable(bool visible);
    static void HandleResourceUpdate();

    // Whether the player wants to see how something is unlocked, and may choose so yet.
    static bool SkipUnlockAnimation();
    static void SetSkipUnlockAnimation(bool skip);
    static bool EnableSkipUnlockAnimation();

    // Old and new screen; the dialog's name.
    static Event<std::string, std::string> OnScreenSwitchBegin, OnScreenSwitchEnd;
    static Event<std::string, std::string> OnDialogOpened, OnDialogClosed;
    static Event<> OnTipsOpen, OnTipsClosed;
    static Event<> OnResourceUpdate; // the player has more of something, or less
    // Somebody is about to change the screen or open a dialog that is no prompt: selections and tips go.
    static Event<std::string> OnScreenAsked, OnDialogAsked;

    static bool IsVisible;   // false: the whole UI is hidden, its screens go on
    static bool s_manorInit; // the city has loaded: the chat's rules count

    static void Register(GameUIObjects& objects);
    static void Reset();

private:
    static Object* Front(const TypeInfo& type);
    static Ref<GameUIObjects> s_UIObjects;
};

} // namespace kelmor
