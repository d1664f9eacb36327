#pragma once

#include "config/Deadline.h"
#include "engine/Color.h"
#include "engine/Event.h"

#include <initializer_list>
#include <map>
#include <optional>
#include <string>
#include <string_view>

// Events such as bosses, challenges and tournaments, and permanent buttons over the city. Each feature registers its own once,
// with the places where it is shown: the campaign map, the HUD, the city or the festival ground.
//     Entrances::Of("WorldBoss") = {.isOn = &WorldBossMgr::IsOn, .until = &WorldBossMgr::End, .open = &WorldBossMgr::OpenSetup,
//                                   .onUpdate = &WorldBossMgr::OnUpdate, .chapter = &WorldBossMgr::Chapter};
namespace kelmor
{

// The character that represents the event.
struct EntranceFigure
{
    std::string name;                 // a key
    std::string model, awakeningType; // empty: the model that is already there
    float scale = 0;                  // 0: the usual size
    bool hasLight = true;             // in the city
};

struct Entrance
{
    bool (*isOn)() = nullptr;      // null: always
    Deadline (*until)() = nullptr; // null: no end time
    bool staysWithoutEnd = false;  // `isOn` alone decides, even if `until` returns no deadline or one that has passed
    // Called for a tap, with the event's name or the row of the gate on the map.
    void (*open)(const std::string& which) = nullptr;
    // The same for a gate that the player hasn't reached yet. Null: shows a general message.
    void (*locked)(const std::string& gate) = nullptr;
    Event<>& (*onUpdate)() = nullptr; // raised when any of these values may have changed
    void (*ended)() = nullptr;        // called once when the time is over

    // Where the event is shown. Leave out those that don't apply.
    int (*chapter)() = nullptr;             // on the map, at the node with its name
    std::string (*icon)() = nullptr;        // in the HUD, with the time left
    Color (*frame)() = nullptr;             // the icon's frame; null: gold
    std::string (*frameIcon)() = nullptr;   // a picture for the frame, tinted with `frame`; null or empty: a ring
    const char *caption = "", *notice = ""; // for the icon: one short word, and the red dot (Notices.h)
    std::optional<EntranceFigure> (*figure)(bool isPartner) = nullptr; // on the map, and walking through the city
    int look = 0;                                                      // the festival ground's look during the event

    bool IsOn() const { return open && (!isOn || isOn()) && (!until || staysWithoutEnd || until().Remaining() > 0); }
    bool IsNew() const;   // whether the player hasn't opened it yet
    bool isShown = false; // whether the remaining time is shown somewhere
    Deadline lookedAt{};  // end time of the event that the player last opened
};

struct Entrances
{
    static Entrance& Of(std::string_view name); // entries remain after restarts
    static const std::map<std::string, Entrance, std::less<>>& All();
    // The first of these that is active; null if none is.
    static const Entrance* First(std::initializer_list<std::string_view> names);
    static void End(std::string_view name); // call when the time is over: calls `ended`, once for each end
    // For the HUD, also while another screen is open: calls End for each entrance whose end wasn't noticed elsewhere.
    static void Watch();
};

} // namespace kelmor
