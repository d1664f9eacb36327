#pragma once

#include "config/Deadline.h"
#include "engine/Color.h"
#include "engine/Event.h"

#include <initializer_list>
#include <map>
#include <optional>
#include <string>
#include <string_view>

// What is on for a while: a boss, a challenge, a tournament. Its feature says once what it is and where it wants to be seen;
// the campaign's map, the HUD, the city and the festival ground look here.
//     Entrances::Of("WorldBoss") = {.isOn = &WorldBossMgr::IsOn, .until = &WorldBossMgr::End, .open = &WorldBossMgr::OpenSetup,
//                                   .onUpdate = &WorldBossMgr::OnUpdate, .chapter = &WorldBossMgr::Chapter};
namespace kelmor
{

// Whoever stands for it, in person.
struct EntranceFigure
{
    std::string name;                 // a key
    std::string model, awakeningType; // none: what stands there already is enough
    float scale = 0;                  // 0: as it stands there
};

struct Entrance
{
    bool (*isOn)() = nullptr;                         // none: always
    Deadline (*until)() = nullptr;                    // none: it doesn't end by itself
    void (*open)(const std::string& which) = nullptr; // it has been tapped: its name, or the row of the gate on the map
    // The same for a gate that the player hasn't reached yet. Null: a general message says so.
    void (*locked)(const std::string& gate) = nullptr;
    Event<>& (*onUpdate)() = nullptr; // something of this may have changed
    void (*ended)() = nullptr;        // its time is up: said once, however many show it

    // Where it is seen. What isn't told, isn't there.
    int (*chapter)() = nullptr;                                        // on the map, at the node of its name
    std::string (*icon)() = nullptr;                                   // in the HUD, with the time left
    Color (*frame)() = nullptr;                                        // round it; none: golden
    const char *caption = "", *notice = "";                            // there: one short word; the red point (Notices.h)
    std::optional<EntranceFigure> (*figure)(bool isPartner) = nullptr; // on the map, and among those who walk through the city
    int look = 0;                                                      // of the festival ground while it has that

    bool IsOn() const { return open && (!isOn || isOn()) && (!until || until().Remaining() > 0); }
    bool IsNew() const;   // nobody has looked at it since it came
    bool isShown = false; // its end will be noticed, see Entrances::End
    Deadline lookedAt{};  // the end of the one that the player has seen
};

struct Entrances
{
    static Entrance& Of(std::string_view name); // they outlive restarts
    static const std::map<std::string, Entrance, std::less<>>& All();
    static const Entrance* First(std::initializer_list<std::string_view> names); // of these, the first that is on; null: none
    static void End(std::string_view name); // its time is up: calls `ended`, once for each end
    // For the HUD, also while another screen is open: calls End for each entrance whose time has passed unseen.
    static void Watch();
};

} // namespace kelmor
