#pragma once

#include "core/Passby.h"
#include "engine/Object.h"

#include <string>

// The registered screens and dialogs. Features add theirs when the program starts; the lists remain after restarts.
//     game.screens.Add<GameScreenStore>("Store");
//     game.dialogs.Add<GameDialogStoreConfirmation>("StoreConfirmation", {.priority = 40});
namespace kelmor
{

class IGameScreen
{
public:
    virtual ~IGameScreen() = default;
    virtual void SetPassbyObject(const Passby&) {} // called before the screen is shown, often before Created
    virtual void OnVisibleWithoutTransition() {}
    // Return true to animate the screen yourself, and call GameUI::OnScreenTransitionInEnd or OutEnd at the end.
    virtual bool BeginTransitionIn() { return false; }
    virtual bool BeginTransitionOut() { return false; }

    void Back();                 // returns to the previous place; for the back button
    using WayBack = IGameScreen; // so that the back key also presses that button

    std::string context; // purpose of the switch, set by the caller
};

class IGameDialog
{
public:
    virtual ~IGameDialog() = default;
    virtual void OnOpen(const Passby&) = 0;              // called each time the dialog is shown
    virtual bool OnClose() { return false; }             // return true if the dialog hides itself
    virtual void OnBackKey() { Close(); }                // only called if none of its buttons handles the key
    virtual bool ForgetsPassby() const { return false; } // whether the record is dropped when the dialog closes

    // Closes this opening. Never affects a later one that is waiting.
    void Close();
    struct Opening
    {
        std::string dialog; // its registered name
        int number = 0;
    } opening; // set before OnOpen
};

// Implemented by screens that show the player's resources.
class IGameResourceUpdate
{
public:
    virtual ~IGameResourceUpdate() = default;
    virtual void HandleResourceUpdate() = 0;
};

// Implemented by screens that load data before they are shown.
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
    bool blur = false;   // blurs the world behind it
    bool doAlpha = true; // fades in
    bool chatButton = true;
    ChatPosition chatPos = ChatPosition::None;
    bool seeThrough = false;    // the world behind it is visible
    bool indoors = false;       // mutes the city's sounds
    std::string place = "city"; // picture in the background: see UIPlace
};

struct DialogOptions
{
    int priority = 100; // dialogs with smaller numbers are in front
    std::string prefab{};
    bool doAlpha = true;
    bool doScale = false;
    bool requireIdle = false; // only opens while no other animation is running
    bool ofScreen = false;    // closes when the screen changes
    int uiRootIndex = 0;
    bool indoors = false; // as for screens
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
        const std::type_info* record = nullptr; // type of its record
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
    static std::string For(const std::type_info& record); // the dialog for this type; empty, with a message in the log, unless
                                                          // there is exactly one
    static const std::vector<std::unique_ptr<Entry>>& All();
};

} // namespace kelmor
