#pragma once

#include "engine/Process.h"
#include "engine/ui/UIArrangement.h"
#include "ui/Screens.h"

#include <map>

namespace kelmor
{

enum class SwitchScreenResult
{
    Success,
    Failure,
    NotFound,
    TransitionOut,
    TransitionIn
};
enum class OpenDialogResult
{
    Success,
    Failure,
    NotFound,
    Queued,
    QueueFull,
    RequireIdle
};

// Owns all screens and dialogs: one screen at a time, the open dialogs sorted by priority, and waiting requests. Other code
// uses GameUI.
class GameUIObjects : public Component
{
    COMPONENT(GameUIObjects)

    static constexpr int DIALOG_QUEUE_SIZE = 16;
    static constexpr float DIALOG_DO_ALPHA_TIME = 0.2f;        // seconds of every fade
    static constexpr float DIALOG_DO_ALPHA_TIME_EXTRA = 0.25f; // after an opening with a fade, until the UI is idle

    // The roots by index, and the object that is shown while they are hidden.
    std::vector<Ref<UIRoot>> MainUI;
    Ref<Object> HideUI;

    struct ScreenCfg
    {
        const Screens::Entry* entry = nullptr;
        Ref<Object> mainView;
        Ref<IGameScreen> screen;
        Passby passby; // of the last switch; reused if the next one has none
    };
    struct DialogCfg
    {
        const Dialogs::Entry* entry = nullptr;
        Ref<Object> frame;
        Ref<IGameDialog> dialog;
        Passby passby;
        int openings = 0; // number of openings, so that a button can't close a later one
    };

    bool IsIdle() const { return m_state == State::Idle && m_dialogIdle; }
    const ScreenCfg* Current() const { return m_currentScreen; }
    ScreenCfg* GetScreen(const std::string& name);
    DialogCfg* GetDialog(const std::string& name);

    SwitchScreenResult SwitchScreen(const std::string& screenName, bool doTransition, Passby passby,
                                    const std::string& context = "");
    Process SwitchWhenIdle(std::string screenName, Passby passby, std::string context);
    void OnScreenTransitionOutEnd() { Later(0, &Self::ScreenTransitionOutEndInvoked); }
    void OnScreenTransitionInEnd() { Later(0, &Self::ScreenTransitionInEndInvoked); }
    void PreloadScreen(const std::string& screenName, const Passby& passby);

    OpenDialogResult OpenDialog(const std::string& dialogName, Passby passby, bool ignoreRequireIdle = false);
    // Waits until the game isn't paused and the queue has room; without `overPages` also until the player is in the city or
    // on the map. Opens nothing if `isCurrent` is false by then.
    Process OpenInPlay(std::string dialogName, Passby passby, std::function<bool()> isCurrent = {}, bool overPages = true);
    void CloseDialog(const std::string& dialogName);
    bool IsOpened(const IGameDialog::Opening& opening) const;
    bool IsDialogOpened(const std::string& dialogName) const;
    std::string GetCurDialogName() const; // the top one; empty if none is open
    Object* TopDialog() const { return m_dialogStack.empty() ? nullptr : m_dialogStack.front()->frame.Get(); }

    void ChangeUIStatus(bool visible);   // whether the roots are visible and touchable; they run in any case
    void ChangeUIVisiable(bool visible); // whether the first root is drawn; it runs in any case
    void HandleResourceUpdate();

protected:
    void Created() override;
    void Started() override;

private:
    enum class State
    {
        Idle,
        ScreenSwitchingOut,
        ScreenSwitchingIn
    };
    struct DialogRequest
    {
        std::string name;
        int priority;
        Passby passby;
    };

    Object* LoadPrefab(const std::string& prefab, const TypeInfo& type, int uiRootIndex, UIForm form);
    bool LoadScreenPrefab(ScreenCfg& screen);
    bool LoadDialogPrefab(DialogCfg& dialog);
    void SetScreen(ScreenCfg& screen, bool active);
    Process SetDialog(DialogCfg* dialog, bool active, bool checkNext);
    void CloseDialogsOfScreen();
    void ShowNewScreen();
    void EndSwitch();
    void ScreenTransitionOutEndInvoked();
    void ScreenTransitionInEndInvoked();
    bool AppendDialogRequest(const std::string& name, int priority, Passby passby);
    int PeekDialogStack();
    void OpenQueuedDialog();
    void OfferQueued();
    Process DialogDoAlphaComplete(float seconds);

    std::map<std::string, ScreenCfg> m_screenDict;
    std::map<std::string, DialogCfg> m_dialogDict;
    std::vector<DialogRequest> m_dialogRequests; // by priority, then in order of arrival
    std::vector<DialogCfg*> m_dialogStack;       // likewise: the first is on top
    ScreenCfg* m_currentScreen = nullptr;
    ScreenCfg* m_transitionInScreen = nullptr;
    ScreenCfg* m_transitionOutScreen = nullptr;
    State m_state = State::Idle;
    int m_switches = 0; // number of switches requested; only the latest one is carried out
    bool m_dialogIdle = true;
    int m_dialogEntries = 0;
};

} // namespace kelmor
