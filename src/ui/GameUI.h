#pragma once

#include "engine/Color.h"
#include "engine/Event.h"
#include "ui/GameUIObjects.h"

namespace kelmor
{

class GameUICommon; // ui/GameUICommon.h: the HUD

// Switches screens and opens dialogs, by name. All code uses these functions. Without a GameUIObjects they have no effect and
// return false, a failure or an empty value.
class GameUI
{
public:
    static bool IsReady() { return static_cast<bool>(s_UIObjects); }
    static bool IsIdle() { return s_UIObjects && s_UIObjects->IsIdle(); }
    static std::string CurrentScreen();
    static bool IsRootScreen(); // the city, the campaign map or the battle
    static GameUIObjects* Objects() { return s_UIObjects.Get(); }
    static UIRoot* PrimaryUI();
    // The panel of this type in front of all screens and dialogs, such as toasts or the HUD. Created at first use; null without
    // a UI.
    template <class T>
    static T* Front()
    {
        Object* front = Front(TypeOf<T>());
        return front ? front->Get<T>() : nullptr;
    }

    // requireIdle: fails while another switch or a dialog's opening is in progress.
    static SwitchScreenResult SwitchScreen(const std::string& screenName, bool doTransition = true, const Passby& passby = {},
                                           const std::string& context = "", bool requireIdle = true);
    // Switches as soon as no other animation is running. Dropped if another switch begins first.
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

    // Whether unlock animations are skipped, and whether the player can already choose this.
    static bool SkipUnlockAnimation();
    static void SetSkipUnlockAnimation(bool skip);
    static bool EnableSkipUnlockAnimation();

    // The arguments are the old and the new screen. For dialogs they are the name and an empty text.
    static Event<std::string, std::string> OnScreenSwitchBegin, OnScreenSwitchEnd;
    static Event<std::string, std::string> OnDialogOpened, OnDialogClosed;
    static Event<> OnTipsOpen, OnTipsClosed;
    static Event<> OnResourceUpdate; // an amount of the player has changed
    // Raised before a screen is changed or a dialog other than a prompt is opened, so that selections and tool-tips can close.
    static Event<std::string> OnScreenAsked, OnDialogAsked;

    static bool IsVisible;   // false: the UI is hidden, but its screens continue to run
    static bool s_manorInit; // set once the city has loaded; from then on, screens control the chat

    static void Register(GameUIObjects& objects);
    static void Reset();

private:
    static Object* Front(const TypeInfo& type);
    static Ref<GameUIObjects> s_UIObjects;
};

} // namespace kelmor
