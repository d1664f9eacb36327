#include "ui/Entrances.h"

#include <cmath>
#include <utility>

namespace kelmor
{

static std::map<std::string, Entrance, std::less<>>& Known()
{
    static std::map<std::string, Entrance, std::less<>> all;
    return all;
}
const std::map<std::string, Entrance, std::less<>>& Entrances::All() { return Known(); }
Entrance& Entrances::Of(std::string_view name) { return Known()[std::string(name)]; }

bool Entrance::IsNew() const
{
    constexpr double kSame = 5; // seconds by which the server's end time can differ for the same event
    return IsOn() && (!until || !lookedAt || std::abs(until().Remaining() - lookedAt.Remaining()) > kSame);
}

const Entrance* Entrances::First(std::initializer_list<std::string_view> names)
{
    for (const std::string_view name : names)
        if (Of(name).IsOn()) return &Of(name);
    return nullptr;
}

void Entrances::End(std::string_view name)
{
    Entrance& entrance = Of(name);
    if (std::exchange(entrance.isShown, false) && entrance.ended) entrance.ended();
}

void Entrances::Watch()
{
    for (auto& [name, entrance] : Known()) {
        if (!entrance.ended || !entrance.until) continue;
        if (entrance.until().HasPassed())
            End(name);
        else if (entrance.IsOn())
            entrance.isShown = true;
    }
}

} // namespace kelmor
