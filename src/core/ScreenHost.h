#pragma once

#include "core/ITask.h"
#include "core/Passby.h"

#include <string>

namespace kelmor
{

// Where the core shows its screens. The UI is this; before there is one, nothing is there and nothing is idle.
class ScreenHost
{
public:
    virtual ~ScreenHost() = default;
    virtual bool IsIdle() const { return false; } // no screen is being switched, no dialog is coming or going
    virtual bool HasScreen(const std::string&) const { return false; }
    virtual std::string CurrentScreen() const { return {}; }
    // Only while it is idle; false if it didn't switch.
    virtual bool SwitchScreen(const std::string&, bool /*transition*/, const Passby&, const std::string& /*context*/)
    {
        return false;
    }

    static ScreenHost& Current();
    static void Use(ScreenHost* host); // null: there is none
};

// What the screen "Loading" shows.
struct UIScreenLoadingPassby : PassbyRecord
{
    static constexpr const char* TITLE_LAYOUT = "TitleScreen";
    static constexpr const char* DEFAULT_LAYOUT = "normal";

    UIScreenLoadingPassby(ITask& task, std::string layout, bool showArmy = false)
        : task(task), layout(std::move(layout)), showArmy(showArmy)
    {}
    Ref<ITask> task; // a component
    std::string layout;
    std::string tipCategory, imageCategory; // empty: the usual ones
    bool showArmy;
};

} // namespace kelmor
