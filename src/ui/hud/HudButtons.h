#pragma once

#include <string>
#include <vector>

// What the HUD offers beside the screens. A button is there once its feature has said what it does, or once its place has a
// screen:
//     HudButtons::Of(HudButton::Mail) = {.press = &MailMgr::AskForList, .notice = "Mail"};
// The notice's parent "Menu" marks the closed menu.
namespace kelmor
{

class Notices;

enum class HudButton
{
    Settings, // the player's own page. It and the next lie in the menu
    Options,
    Package,
    Event, // shown while one of HudButtons::s_events runs
    DailyLogin,
    DailyBuff, // secondsLeft: of today's
    Tv,
    PowerRank,
    Questionnaire,
    Quorvane,  // the publisher's own window, offered while the tutorial holds the player's hand
    Promotion, // from here on in the menu, too
    Quest,
    Mail,
    Help,
    Forum
};

struct HudEntry
{
    void (*press)() = nullptr;          // none: it leads to its place
    bool (*isShown)() = nullptr;        // a rule of its own, asked whenever the HUD looks at its buttons
    std::string notice{};               // as in ui/Notices.h
    float (*secondsLeft)() = nullptr;   // of what a press has started: it shines for so long. Below 0: that has ended
    std::string (*explain)() = nullptr; // to whoever holds it down
};

// One of those that the events' screen shows: a season, a sale, purchases in a row.
struct HudEvent
{
    std::string id;
    bool isOn = false; // for anybody; whether it is for this player, the server has told
};

struct HudButtons
{
    static inline std::vector<HudEvent> (*s_events)() = nullptr;
    static HudEntry& Of(HudButton button); // outlives restarts, as the screens do
    static void Begin(Notices& notices);   // those that need no feature of their own
};

} // namespace kelmor
