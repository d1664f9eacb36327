#include "core/ScreenHost.h"
#include "ui/GameUI.h"

#include <algorithm>

namespace kelmor
{
namespace
{

class NavigationUI final : public ScreenHost
{
public:
    NavigationUI() { Use(this); }

private:
    bool IsIdle() const override { return GameUI::IsIdle(); }
    bool HasScreen(const std::string& name) const override
    {
        return std::ranges::any_of(Screens::All(), [&](const auto& screen) { return screen->name == name; });
    }
    std::string CurrentScreen() const override { return GameUI::CurrentScreen(); }
    bool SwitchScreen(const std::string& name, bool transition, const Passby& passby, const std::string& context) override
    {
        const SwitchScreenResult result = GameUI::SwitchScreen(name, transition, passby, context);
        return result != SwitchScreenResult::Failure && result != SwitchScreenResult::NotFound;
    }
};

NavigationUI s_navigationUI; // can be static, because GameUI's functions work before there is a UI

} // namespace
} // namespace kelmor
