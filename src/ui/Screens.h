#pragma once

#include "core/Passby.h"
#include "engine/Object.h"

#include <string>

// Which screens and dialogs there are. Features add theirs once, when the program starts; the lists outlive restarts.
//     game.screens.Add<GameScreenStore>("Store");
//     game.dialogs.Add<GameDialogStoreConfirmation>("StoreConfirmation", {.priority = 40});
namespace kelmor
{

class IGameScreen
{
public:
    virtual ~IGameScreen() = default;
    virtual void SetPassbyObject(const Passby&) {} // before it is shown, often before Created
    virtual void OnVisibleWithoutTransition() {}
    // True: it animates, and tells the end by GameUI::OnScreenTransitionInEnd or OutEnd.
    virtual bool BeginTransitionIn() { return false; }
    virtual bool BeginTransitionOut() { return false; }

    void Back();                 // for its own button: to the place that the player came from
    using WayBack = IGameScreen; // the back key presses that button, too

    std::string context; // what the switch was made for, as its caller says
};

class IGameDialog
{
public:
    virtual ~IGameDialog() = default;
    virtual void OnOpen(const Passby&) = 0;              // each time it is put on screen
    virtual bool OnClose() { return false; }             // true: it hides itself
    virtual void OnBackKey() { Close(); }                // unless one of its buttons takes it; what has to wait does nothing
    virtual bool ForgetsPassby() const { return false; } // true: the next opening never sees this one's record

    // For its own buttons: ends this opening, never a later one that waits for its turn.
    void Close();
    struct Opening
    {
        std::string dialog; // its registered name
        int number = 0;
    } opening; // set before OnOpen
};

// For those that show the player's resources.
class IGameResourceUpdate
{
public:
    virtual ~IGameResourceUpdate() = default;
    virtual void HandleResourceUpdate() = 0;
};

// Prepares itself before it is switched to.
class IGameScreenPreloadable
{
public:
    virtual ~IGameScreenPreloadable() = default;
    virtual void IGSP_Preload(const Passby& passby) = 0;
};

enum class ChatPosition
{
    None,
    Bottom,
    Top
};

struct ScreenOptions
{
    std::string prefab{}; // a template; empty: the class itself
    int uiRootIndex = 0;
    bool blur = false;   // wants what is behind it blurred
    bool doAlpha = true; // fades in
    bool chatButton = true;
    ChatPosition chatPos = ChatPosition::None;
    bool seeThrough = false;    // the world is seen behind it
    bool indoors = false;       // the city isn't heard there
    std::string place = "city"; // what is seen behind it: see UIPlace
};

struct DialogOptions
{
    int priority = 100; // smaller ones stand above larger ones
    std::string prefab{};
    bool doAlpha = true;
    bool doScale = false;
    bool requireIdle = false; // only while nothing else is coming or going
    int uiRootIndex = 0;
    bool indoors = false; // as of a screen
    std::string place = "city";
};

class Screens
{
public:
    struct Entry : ScreenOptions
    {
        std::string name;
        const TypeInfo* type = nullptr;
        void (*sample)() = nullptr; // opens it with made-up data, for the gallery
    };

    template <class Screen>
    Entry& Add(std::string name, ScreenOptions options = {})
    {
        static_assert(std::derived_from<Screen, IGameScreen>, "a screen derives from ProviderScreen or IGameScreen");
        static_assert(!std::is_abstract_v<Screen>, "this screen still lacks a function, such as Fill");
        return Add({std::move(options), std::move(name), &TypeOf<Screen>(), {}});
    }
    Entry& Add(Entry entry);
    static const Entry* Find(std::string_view name);
    static bool Has(std::string_view name) { return Find(name) != nullptr; }
    static const std::vector<std::unique_ptr<Entry>>& All();
};

class Dialogs
{
public:
    struct Entry : DialogOptions
    {
        std::string name;
        const TypeInfo* type = nullptr;
        const std::type_info* record = nullptr; // what it shows
        void (*sample)() = nullptr;
    };

    template <class Dialog>
    Entry& Add(std::string name, DialogOptions options = {})
    {
        static_assert(std::derived_from<Dialog, IGameDialog>, "a dialog derives from Dialog, ProviderDialog or IGameDialog");
        static_assert(!std::is_abstract_v<Dialog>, "this dialog still lacks a function, such as Fill");
        const std::type_info* record = nullptr;
        if constexpr (requires { typename Dialog::Shown; }) record = &typeid(typename Dialog::Shown);
        return Add({std::move(options), std::move(name), &TypeOf<Dialog>(), record, {}});
    }
    Entry& Add(Entry entry);
    static bool Has(std::string_view name);
    static std::string For(const std::type_info& record); // the one that shows it; empty, and logged, if there isn't just one
    static const std::vector<std::unique_ptr<Entry>>& All();
};

} // namespace kelmor
