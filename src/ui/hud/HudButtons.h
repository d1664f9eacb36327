#pragma once

#include <string>
#include <vector>

// The HUD's fixed buttons. A button is shown if its feature has registered an action, or if its place has a screen:
//     HudButtons::Of(HudButton::Mail) = {.press = &MailMgr::AskForList, .notice = "Mail"};
// The notice's parent "Menu" marks the closed menu.
namespace kelmor
{

class Notices;

enum class HudButton
{
    Settings, // the player's page. This and the following buttons are in the menu
    Options,
    Package,
    Event, // shown while one of HudButtons::s_events runs
    DailyLogin,
    DailyBuff, // secondsLeft: of today's boost
    Tv,
    PowerRank,
    Questionnaire,
    Quorvane,  // the publisher's window, also available during the tutorial
    Promotion, // this and the following are also in the menu
    Quest,
    Mail,
    Help,
    Forum
};

struct HudEntry
{
    void (*press)() = nullptr;   // null: opens the button's place
    bool (*isShown)() = nullptr; // an additional condition, checked whenever the buttons are updated
    std::string notice{};        // as in ui/Notices.h
    // Remaining time of what a tap has started; the button is marked meanwhile. Negative: ended.
    float (*secondsLeft)() = nullptr;
    std::string (*explain)() = nullptr; // text of the tool-tip
};

// An event on the events screen, such as a season or a sale.
struct HudEvent
{
    std::string id;
    bool isOn = false; // whether it is running; the server has checked that this player can take part
};

struct HudButtons
{
    static inline std::vector<HudEvent> (*s_events)() = nullptr;
    static HudEntry& Of(HudButton button); // remains after restarts
    static void Begin(Notices& notices);   // registers the buttons that belong to no feature
};

} // namespace kelmor
