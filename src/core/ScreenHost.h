#pragma once

#include "core/ITask.h"
#include "core/Passby.h"

#include <string>

namespace kelmor
{

// The interface through which the core shows screens. The UI implements it. Without a UI there are no screens, and IsIdle is
// false.
class ScreenHost
{
public:
    virtual ~ScreenHost() = default;
    virtual bool IsIdle() const { return false; } // no screen or dialog is opening or closing
    virtual bool HasScreen(const std::string&) const { return false; }
    virtual std::string CurrentScreen() const { return {}; }
    // Only works while idle; false if the screen wasn't switched.
    virtual bool SwitchScreen(const std::string&, bool /*transition*/, const Passby&, const std::string& /*context*/)
    {
        return false;
    }

    static ScreenHost& Current();
    static void Use(ScreenHost* host); // null: none
};

// The data for the screen "Loading".
struct UIScreenLoadingPassby : PassbyRecord
{
    static constexpr const char* TITLE_LAYOUT = "TitleScreen";
    static constexpr const char* DEFAULT_LAYOUT = "normal";

    UIScreenLoadingPassby(ITask& task, std::string layout, bool showArmy = false)
        : task(task), layout(std::move(layout)), showArmy(showArmy)
    {}
    Ref<ITask> task; // a component
    std::string layout;
    std::string tipCategory, imageCategory; // empty: the default
    bool showArmy;
};

} // namespace kelmor
