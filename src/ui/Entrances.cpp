#include "ui/Entrances.h"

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

} // namespace kelmor
