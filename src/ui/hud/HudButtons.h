#pragma once

#include <string>

// What the HUD offers beside the screens. A button is there once its feature has said what it does, or once its place has a
// screen:
//     HudButtons::Of(HudButton::Mail) = {.press = &MailMgr::AskForList, .notice = "Mail"};
// The notice's parent "Menu" marks the closed menu.
namespace kelmor
{

enum class HudButton
{
    Settings,
    Options,
    Package,
    Event,
    DailyLogin,
    DailyBuff,
    Tv,
    PowerRank,
    Questionnaire,
    Promotion, // from here on in the menu
    Quest,
    Mail,
    Help,
    Forum
};

struct HudEntry
{
    void (*press)() = nullptr;   // none: it leads to its place
    bool (*isShown)() = nullptr; // a rule of its own, asked whenever the HUD looks at its buttons
    std::string notice{};        // as in ui/Notices.h
};

struct HudButtons
{
    static HudEntry& Of(HudButton button); // outlives restarts, as the screens do
};

} // namespace kelmor
